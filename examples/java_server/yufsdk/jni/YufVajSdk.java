package yufsdk.jni;

/** Start and release for a game with the mobile protection product. */
public class YufVajSdk {
  public native int LoadAndInit(KytSdkVajInitInfo game);
  public native int LoadAndInitAsia(KytSdkVajInitInfo game);
  public native int UnLoad();
}
