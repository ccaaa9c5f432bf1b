package kytsdk.jni;

/** The verdict on a text. */
public class KytSdkUicTextJudgeResultInfo {
  public KytSdkAccountInfo account_info;
  public int err_code;
  public int lable;
  public int check_result; // 0: clean
  public String err_msg;
  public String check_desc;
  public String filtered_text; // masked where it is dirty
  public byte[] callback_data;
}
