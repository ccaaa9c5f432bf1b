package kytsdk.jni;

/** A packet exactly as the player's client sent it. */
public class KytSdkRecvDataInfo {
  public KytSdkAccountInfo account_info;
  public byte[] anti_data;
}
