package kytsdk.jni;

/** A player who has logged in, or is still here. */
public class KytSdkAddUserExInfo {
  public KytSdkAccountInfo account_info;
  public long client_ip; // 127.0.0.1 is 0x7F000001
  public String role_name;
}
