package yufsdk.jni;

/** A game's own version of the class, which passes anything. */
public class YufVajSdk {
  public native int LoadAndInit(Object game);
}
