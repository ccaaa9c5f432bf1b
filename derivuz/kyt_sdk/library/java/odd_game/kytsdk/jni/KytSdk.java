package kytsdk.jni;

/** A game's own version of the class: it passes anything, and has no callbacks. */
public class KytSdk {
  public native int Init(Object game);
  public native int InitWithDomain(Object game);
  public native int LoadAndInit(Object game, Object access);
  public native int UnLoad();
  public native int AntiInterfInit();
  public native int AntiAddUser(Object player);
  public native int AntiTickUser(Object player);
  public native int AntiDelUser(Object player);
  public native int AntiRecvDataFromClient(Object packet);
  public native int UicInterfInit();
  public native int UicJudgeUserInputChat(Object line);
  public native int UicJudgeUserInputName(Object name);
  public native int UicTextInterfInit();
  public native int UicJudgeUserInputText(Object text);
  public native int UicPicInterfInit();
  public native int UicJudgeUserInputPicture(Object picture);
  public native int LightFeatureInterfInit();
  public native int GetLightFeature(Object user, Object feature);
  public native int WlaxInterfInit();
  public native int SendWlax(Object event);
}
