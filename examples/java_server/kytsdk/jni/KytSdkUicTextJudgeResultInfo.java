package kytsdk.jni;

/** The verdict on a text. */
public class KytSdkUicTextJudgeResultInfo {
  public KytSdkAccountInfo account_info;
  public int err_code; // not 0: nobody could judge the text, so don't show it
  public int lable;
  public int check_result; // a KytSdkUicVerdict of kyt_sdk/text_check.h
  public String err_msg;
  public String check_desc;
  public String filtered_text; // masked where it is dirty
  public byte[] callback_data;
}
