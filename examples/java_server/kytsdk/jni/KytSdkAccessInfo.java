package kytsdk.jni;

/** Where the backend is: see kyt_sdk/start.h. No domain may be null. */
public class KytSdkAccessInfo {
  public int network_type; // a KytSdkNetworkType of kyt_sdk/start.h
  public int backend_env_type; // a KytSdkEnvironmentType of kyt_sdk/start.h
  public String data_proxy_domain = "";
  public String busi_proxy_domain = "";
  public String test_data_proxy_domain = "";
  public String test_busi_proxy_domain = "";
}
