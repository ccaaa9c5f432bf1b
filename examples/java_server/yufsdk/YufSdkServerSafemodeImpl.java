package yufsdk;

/** Safe mode: see kyt_sdk/server_api.h. */
public class YufSdkServerSafemodeImpl {
  public native int __yuf_sdk_server_set_safe_mode_result_callback();
  public native int __yuf_sdk_server_get_safe_mode_info(YufSdkByteStream request);

  // Override this, and return 0 when all went well. It is called on the object on which you have
  // called a native method first.
  public int safe_mode_update_callback(YufSdkByteStream update) { return 0; }
}
