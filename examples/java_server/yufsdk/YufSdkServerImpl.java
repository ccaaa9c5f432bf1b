package yufsdk;

/** Start and release: see kyt_sdk/server_api.h. */
public class YufSdkServerImpl {
  public native int __yuf_sdk_server_init(YufSdkByteStream game, YufSdkByteStream place);
  public native int __yuf_sdk_server_customized_init(
      YufSdkByteStream game, YufSdkByteStream access);
  public native int __yuf_sdk_server_extend_info(YufSdkByteStream info);
  public native int __yuf_sdk_server_deinit();
}
