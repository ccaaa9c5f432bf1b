package kytsdk.jni;

/** Where the backend is: see kyt_sdk/start.h. No domain may be null. */
public class KytSdkAccessInfo {
  public int network_type; // 0 or 1
  public int backend_env_type; // 0, 101 or 1001
  public String data_proxy_domain = "";
  public String busi_proxy_domain = "";
  public String test_data_proxy_domain = "";
  public String test_busi_proxy_domain = "";
}
