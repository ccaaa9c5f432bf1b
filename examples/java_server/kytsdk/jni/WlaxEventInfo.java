package kytsdk.jni;

/** A line for the event log: see kyt_sdk/event_log.h. */
public class WlaxEventInfo {
  public KytSdkAccountInfo account_info;
  public String log_name; // not null
  public String log_buf; // not null
  public byte[] user_ext_data; // at most 1024 bytes
}
