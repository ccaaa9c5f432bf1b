package kytsdk.jni;

/** Who the game is. Only InitWithDomain reads the domains, and takes no null for one. */
public class KytSdkInitInfo {
  public int game_id;
  public String auth_token; // what is longer than 15 characters is cut
  public String data_proxy_domain = "";
  public String busi_proxy_domain = "";
  public String exp_data_proxy_domain = "";
  public String exp_busi_proxy_domain = "";
}
