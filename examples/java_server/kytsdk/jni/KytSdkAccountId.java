package kytsdk.jni;

/** What a player logs in with. */
public class KytSdkAccountId {
  public byte[] account; // not empty; what is longer than 64 bytes is cut
  public int account_type; // a KytSdkAccountType of kyt_sdk/player.h
}
