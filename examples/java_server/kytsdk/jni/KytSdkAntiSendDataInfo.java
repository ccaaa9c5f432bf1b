package kytsdk.jni;

/** A packet for the player's client. Send it exactly as it is. */
public class KytSdkAntiSendDataInfo {
  public KytSdkAccountInfo account_info;
  public byte[] anti_data;
  public byte[] user_ext_data; // always empty
}
