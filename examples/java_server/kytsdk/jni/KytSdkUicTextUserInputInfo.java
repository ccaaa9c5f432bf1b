package kytsdk.jni;

/** A text: see kyt_sdk/text_check.h. */
public class KytSdkUicTextUserInputInfo {
  public KytSdkAccountInfo account_info;
  public int scene_id;
  public int role_level;
  public String role_name;
  public String head_pic_url;
  public String text; // not null
  public String extra_data;
  public byte[] callback_data; // comes back with the verdict
}
