package yufsdk.jni;

import kytsdk.jni.*;

/**
 * KytSdk under its other name. Its records are those of kytsdk.jni, but for the packet that
 * AntiSendDataToClient gets: the packet and its account have classes of this package.
 */
public class YufSdk {
  public native int Init(KytSdkInitInfo game);
  public native int InitWithDomain(KytSdkInitInfo game);
  public native int LoadAndInit(KytSdkInitInfo game, KytSdkAccessInfo access);
  public native int LoadAndInitWithProc(KytSdkInitInfo game, KytSdkAccessInfo access);
  public native int proc();
  public native int UnLoad();

  public native int AntiInterfInit();
  public native int AntiAddUser(KytSdkAddUserExInfo player);
  public native int AntiTickUser(KytSdkAddUserExInfo player);
  public native int AntiDelUser(KytSdkDelUserInfo player);
  public native int AntiRecvDataFromClient(KytSdkRecvDataInfo packet);

  public native int UicInterfInit();
  public native int UicJudgeUserInputChat(KytSdkUicChatUserInputInfo line);
  public native int UicJudgeUserInputName(KytSdkUicNameUserInputInfo name);

  public native int UicTextInterfInit();
  public native int UicJudgeUserInputText(KytSdkUicTextUserInputInfo text);

  public native int UicPicInterfInit();
  public native int UicJudgeUserInputPicture(KytSdkPictureCheckInfo picture);

  public native int LightFeatureInterfInit();
  public native int GetLightFeature(KytSdkLightFeatureUserInfo user, LightFeatureBuf feature);

  public native int WlaxInterfInit();
  public native int SendWlax(WlaxEventInfo event);

  // The callbacks, to be overridden. What they return is ignored.
  public int AntiSendDataToClient(YufSdkAntiSendDataInfo packet) { return 0; }
  public int UicOnChatJudgeResult(KytSdkUicChatJudgeResultInfo verdict) { return 0; }
  public int UicOnTextJudgeResult(KytSdkUicTextJudgeResultInfo verdict) { return 0; }
  public int UicOnPictureJudgeResult(KytSdkUicPictureJudgeResultInfo verdict) { return 0; }
}
