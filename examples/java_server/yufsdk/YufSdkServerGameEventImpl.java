package yufsdk;

/** Events: see kyt_sdk/server_api.h. */
public class YufSdkServerGameEventImpl {
  public native int __yuf_sdk_server_init_game_event();
  public native int __yuf_sdk_server_report_game_event(YufSdkByteStream event);
}
