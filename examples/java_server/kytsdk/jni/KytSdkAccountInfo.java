package kytsdk.jni;

/** A player. Name the same one in the same way in every call. */
public class KytSdkAccountInfo {
  public KytSdkAccountId account_id;
  public int plat_id;
  public int game_id;
  public int world_id;
  public int channel_id;
  public long role_id;
  public byte[] reserve_buf; // the library doesn't read it
}
