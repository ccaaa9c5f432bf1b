package kytsdk.jni;

/** A light feature, which the game sends to the player's client. */
public class LightFeatureBuf {
  public String feature_name;
  public byte[] feature_data;
  public long feature_data_crc;
}
