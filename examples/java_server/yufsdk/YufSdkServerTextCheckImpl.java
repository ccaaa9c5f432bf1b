package yufsdk;

/** Several texts at once: see kyt_sdk/server_api.h. */
public class YufSdkServerTextCheckImpl {
  public native int __yuf_sdk_server_set_recv_batch_multi_text_result_callback();
  public native int __yuf_sdk_server_judge_batch_multi_text(YufSdkByteStream texts);

  // Override this, and return 0 when all went well. It is called on the object on which you have
  // called a native method first.
  public int text_check_result_callback(YufSdkByteStream verdicts) { return 0; }
}
