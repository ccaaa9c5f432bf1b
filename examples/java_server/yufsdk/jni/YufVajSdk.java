package yufsdk.jni;

/** Start and release for a game with vaj, a protection product for mobile games. */
public class YufVajSdk {
  public native int LoadAndInit(KytSdkVajInitInfo game);
  public native int LoadAndInitAsia(KytSdkVajInitInfo game);
  public native int UnLoad();
}
