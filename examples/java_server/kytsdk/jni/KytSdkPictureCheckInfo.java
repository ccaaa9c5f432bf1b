package kytsdk.jni;

/** A picture: see kyt_sdk/picture_check.h. */
public class KytSdkPictureCheckInfo {
  public KytSdkAccountInfo account_info;
  public int scene_id;
  public int role_level;
  public int pic_type;
  public String role_name;
  public String head_pic_url;
  public String pic_url; // not null
  public String extra_data;
  public byte[] callback_data; // comes back with the verdict
}
