package yufsdk;

/** The light feature: see kyt_sdk/server_api.h. */
public class YufSdkServerLightFeatureImpl {
  public native int __yuf_sdk_server_init_light_feature();
  public native int __yuf_sdk_server_get_light_feature(
      YufSdkByteStream player, YufSdkByteStream request, YufSdkByteStream response);
}
