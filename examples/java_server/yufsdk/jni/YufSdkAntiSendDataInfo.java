package yufsdk.jni;

/** A packet for the player's client. Send it exactly as it is. */
public class YufSdkAntiSendDataInfo {
  public YufSdkAccountInfo account_info;
  public byte[] anti_data;
  public byte[] user_ext_data; // always empty
}
