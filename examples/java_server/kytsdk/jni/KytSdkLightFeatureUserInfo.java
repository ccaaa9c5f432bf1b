package kytsdk.jni;

/** For whom a light feature is: see kyt_sdk/light_feature.h. */
public class KytSdkLightFeatureUserInfo {
  public KytSdkAccountInfo account_info;
  public String client_version;
}
