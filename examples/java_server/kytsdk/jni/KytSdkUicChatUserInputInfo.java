package kytsdk.jni;

/** A chat line: see kyt_sdk/text_check_versions.h. */
public class KytSdkUicChatUserInputInfo {
  public KytSdkAccountInfo account_info;
  public int msg_category;
  public int channel_id;
  public int client_ip;
  public long role_id;
  public int role_level;
  public String role_name;
  public String msg; // not null
  public int door_level;
  public byte[] callback_data; // comes back with the verdict
  public byte[] game_data;
}
