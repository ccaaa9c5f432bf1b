package kytsdk.jni;

/**
 * The library for a Java game. The native methods return what the C functions of the same purpose
 * do, and never throw. Start the library first, and call the init of each feature that you use.
 *
 * Callbacks come on the library's thread, or inside proc. They go to the object on which a start was
 * called last. If another class has started the library, they go to the object on which an init was
 * called first.
 */
public class KytSdk {
  // Start with LoadAndInit, and call UnLoad at the end. Or start with LoadAndInitWithProc, and call
  // proc in every frame of the game.
  public native int LoadAndInit(KytSdkInitInfo game, KytSdkAccessInfo access);
  public native int LoadAndInitWithProc(KytSdkInitInfo game, KytSdkAccessInfo access);
  public native int proc();
  public native int UnLoad();

  // Older starts. Init takes the built-in host names: see kyt_sdk/start.h.
  public native int Init(KytSdkInitInfo game);
  public native int InitWithDomain(KytSdkInitInfo game);

  // Players and their packets: see kyt_sdk/anti_cheat.h.
  public native int AntiInterfInit();
  public native int AntiAddUser(KytSdkAddUserExInfo player);
  public native int AntiTickUser(KytSdkAddUserExInfo player);
  public native int AntiDelUser(KytSdkDelUserInfo player);
  public native int AntiRecvDataFromClient(KytSdkRecvDataInfo packet);

  // Names, which are judged at once, and the older check of chat lines.
  public native int UicInterfInit();
  public native int UicJudgeUserInputChat(KytSdkUicChatUserInputInfo line);
  public native int UicJudgeUserInputName(KytSdkUicNameUserInputInfo name);

  // Chat lines and other texts. If you also call UicInterfInit, the callback of the init that was
  // called first gets all verdicts.
  public native int UicTextInterfInit();
  public native int UicJudgeUserInputText(KytSdkUicTextUserInputInfo text);

  // Pictures.
  public native int UicPicInterfInit();
  public native int UicJudgeUserInputPicture(KytSdkPictureCheckInfo picture);

  // The light feature.
  public native int LightFeatureInterfInit();
  public native int GetLightFeature(KytSdkLightFeatureUserInfo user, LightFeatureBuf feature);

  // The event log.
  public native int WlaxInterfInit();
  public native int SendWlax(WlaxEventInfo event);

  // The callbacks, to be overridden. What they return is ignored.
  public int AntiSendDataToClient(KytSdkAntiSendDataInfo packet) { return 0; }
  public int UicOnChatJudgeResult(KytSdkUicChatJudgeResultInfo verdict) { return 0; }
  public int UicOnTextJudgeResult(KytSdkUicTextJudgeResultInfo verdict) { return 0; }
  public int UicOnPictureJudgeResult(KytSdkUicPictureJudgeResultInfo verdict) { return 0; }
}
