package yufsdk;

/** Pictures: see kyt_sdk/server_api.h. */
public class YufSdkServerPictureCheckImpl {
  public native int __yuf_sdk_server_set_recv_uic_picture_check_result_callback();
  public native int __yuf_sdk_server_uic_picture_check(YufSdkByteStream picture);

  // To be overridden: 0 when all is well. It is called on the object that made the first call.
  public int picture_check_result_callback(YufSdkByteStream verdict) { return 0; }
}
