package yufsdk;

/** Sessions: see kyt_sdk/server_api.h. */
public class YufSdkServerGameSessionImpl {
  public native int __yuf_sdk_server_init_game_session();
  public native int __yuf_sdk_server_report_game_session(YufSdkByteStream session);
}
