package yufsdk.jni;

/** What a player logs in with. */
public class YufSdkAccountId {
  public byte[] account; // not empty; 64 bytes count
  public int account_type; // a KytSdkAccountType of kyt_sdk/player.h
}
