package yufsdk;

/** Pictures: see kyt_sdk/server_api.h. */
public class YufSdkServerPictureCheckImpl {
  public native int __yuf_sdk_server_set_recv_uic_picture_check_result_callback();
  public native int __yuf_sdk_server_uic_picture_check(YufSdkByteStream picture);

  // Override this, and return 0 when all went well. It is called on the object on which you have
  // called a native method first.
  public int picture_check_result_callback(YufSdkByteStream verdict) { return 0; }
}
