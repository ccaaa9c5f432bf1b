package yufsdk;

/** Tickets: see kyt_sdk/server_api.h. */
public class YufSdkServerTicketImpl {
  public native int __yuf_sdk_server_init_ticket();
  public native int __yuf_sdk_server_get_ticket(YufSdkByteStream player, YufSdkByteStream ticket);
}
