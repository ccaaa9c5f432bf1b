package yufsdk;

/** Players and their packets: see kyt_sdk/server_api.h. */
public class YufSdkServerAntiCheatCoreImpl {
  public native int __yuf_sdk_server_add_player(YufSdkByteStream player, YufSdkByteStream info);
  public native int __yuf_sdk_server_keep_alive_player(YufSdkByteStream player);
  public native int __yuf_sdk_server_delete_player(YufSdkByteStream player);
  public native int __yuf_sdk_server_on_packet_received(YufSdkByteStream packet);
  public native int __yuf_sdk_server_get_packet(YufSdkByteStream list);
}
