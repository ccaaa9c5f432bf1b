package kytsdk.jni;

/** The verdict on a chat line: see kyt_sdk/text_check_versions.h. */
public class KytSdkUicChatJudgeResultInfo {
  public KytSdkAccountInfo account_info;
  public int msg_result_flag; // a KytSdkUicVerdict of kyt_sdk/text_check.h
  public int dirty_level;
  public String msg; // masked where it is dirty
  public byte[] callback_data;
}
