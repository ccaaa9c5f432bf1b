package kytsdk.jni;

/** A name, and then the verdict on it: see kyt_sdk/text_check.h. */
public class KytSdkUicNameUserInputInfo {
  public String msg; // not null
  public int door_level;
  public int if_replace; // 1: mask what is dirty
  public int msg_result_flag;
  public int dirty_level;
}
