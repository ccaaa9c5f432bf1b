package kytsdk.jni;

/** The verdict on a picture. */
public class KytSdkUicPictureJudgeResultInfo {
  public KytSdkAccountInfo account_info;
  public int error_code;
  public int lable; // 100: nothing wrong
  public String error_msg;
  public String check_desc;
  public byte[] callback_data;
}
