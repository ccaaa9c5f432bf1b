package kytsdk.jni;

/** A player who has left. */
public class KytSdkDelUserInfo {
  public KytSdkAccountInfo account_info;
}
