package yufsdk;

/** A game's own version of the class, which passes anything. */
public class YufSdkServerImpl {
  public native int __yuf_sdk_server_extend_info(Object info);
}
