import java.lang.ref.WeakReference;
import java.util.Queue;
import java.util.Set;
import java.util.concurrent.ConcurrentHashMap;
import java.util.concurrent.ConcurrentLinkedQueue;
import kytsdk.jni.*;
import yufsdk.jni.*;

/** SdkGame KytSdk|YufSdk START chat|text SAMPLE BACKEND: uses all methods of the class. */
public class SdkGame extends Game {
  static final String ANN = "{{Ann 6} 1 1234 5 7 1099511627776 }";

  static final Queue<Object> told = new ConcurrentLinkedQueue<>();
  static final Set<Thread> tellers = ConcurrentHashMap.newKeySet();
  static volatile boolean throwsOnce;
  static Object sdk;
  static String sample; // a character that the game's encoding has

  public static class Kyt extends KytSdk {
    public int AntiSendDataToClient(KytSdkAntiSendDataInfo it) { return hear(it); }
    public int UicOnChatJudgeResult(KytSdkUicChatJudgeResultInfo it) { return hear(it); }
    public int UicOnTextJudgeResult(KytSdkUicTextJudgeResultInfo it) { return hear(it); }
    public int UicOnPictureJudgeResult(KytSdkUicPictureJudgeResultInfo it) { return hear(it); }
  }

  public static class Yuf extends YufSdk {
    public int AntiSendDataToClient(YufSdkAntiSendDataInfo it) { return hear(it); }
    public int UicOnChatJudgeResult(KytSdkUicChatJudgeResultInfo it) { return hear(it); }
    public int UicOnTextJudgeResult(KytSdkUicTextJudgeResultInfo it) { return hear(it); }
    public int UicOnPictureJudgeResult(KytSdkUicPictureJudgeResultInfo it) { return hear(it); }
  }

  static int hear(Object record) {
    tellers.add(Thread.currentThread());
    if (throwsOnce) {
      throwsOnce = false;
      throw new IllegalStateException("the game stumbles");
    }
    told.add(record);
    return 77; // the library at most logs it
  }

  static <T> T next() throws Exception {
    await("a callback", () -> !told.isEmpty());
    @SuppressWarnings("unchecked")
    T record = (T) told.remove();
    return record;
  }

  public static void main(String[] words) throws Exception {
    sample = words[3].equals("emoji") ? "😀" : "中";
    sdk = words[0].equals("KytSdk") ? new Kyt() : new Yuf();
    start(words[1], words[4]);
    WeakReference<Object> former = new WeakReference<>(sdk);
    sdk = words[0].equals("KytSdk") ? new Kyt() : new Yuf();
    start(words[1], words[4]);
    awaitGone("the object of the former init", former);

    boolean callsProc = words[1].endsWith("WithProc");
    if (callsProc) eachFrame = () -> call(sdk, "proc");
    relayPackets();
    if (words[2].equals("chat")) checkChat(); else checkText();
    checkPicture();
    getLightFeature();
    sendEvent();

    expect("threads with callbacks", tellers.size(), 1);
    Thread teller = tellers.iterator().next();
    expect("callbacks come on the game's thread", teller == Thread.currentThread(), callsProc);
    expect("the library's is a daemon", teller.isDaemon(), !callsProc);
    expectOf(sdk, 0, "UnLoad");
    expectOf(sdk, 0, "UnLoad");
    expect("the library's is detached", teller.isAlive(), callsProc);

    eachFrame = () -> null;
    WeakReference<Object> unloaded = new WeakReference<>(sdk);
    sdk = null;
    awaitGone("the object that has unloaded", unloaded);
    System.out.println("done");
  }

  static void awaitGone(String what, WeakReference<Object> object) throws Exception {
    await(what, () -> {
      System.gc();
      return object.get() == null;
    });
  }

  static void start(String how, String backend) throws Exception {
    KytSdkInitInfo game = game();
    if (how.startsWith("Load")) {
      expectOf(sdk, 0, how, game, access(backend));
      return;
    }
    game.data_proxy_domain = game.busi_proxy_domain = backend;
    game.exp_data_proxy_domain = game.exp_busi_proxy_domain = backend;
    expectOf(sdk, 0, how, game);
  }

  static void relayPackets() throws Exception {
    KytSdkAddUserExInfo user = new KytSdkAddUserExInfo();
    user.account_info = player("Ann");
    user.client_ip = 0xC0000207L;
    user.role_name = "Ann 😀";
    expectOf(sdk, 0, "AntiInterfInit");
    expectOf(sdk, 0, "AntiAddUser", user);
    expectOf(sdk, 0, "AntiTickUser", user);

    throwsOnce = true;
    expectOf(sdk, 0, "AntiRecvDataFromClient", packetOf("Ann"));
    await("the callback that throws", () -> !throwsOnce);
    expectOf(sdk, 0, "AntiRecvDataFromClient", packetOf("x".repeat(80)));
    expect("a long account", show(next()), "{" + ANN.replace("Ann", "x".repeat(64)) + " down }");

    // If each packet left a reference behind, a thread wouldn't have room for so many.
    for (int i = 0; i < 100; ++i) expectOf(sdk, 0, "AntiRecvDataFromClient", packetOf("Ann"));
    for (int i = 0; i < 100; ++i) expect("packet", show(next()), "{" + ANN + " down }");

    KytSdkDelUserInfo leaving = new KytSdkDelUserInfo();
    leaving.account_info = user.account_info;
    expectOf(sdk, 0, "AntiDelUser", leaving);
  }

  static String judgeName(String text, int ifReplace) throws Exception {
    KytSdkUicNameUserInputInfo name = new KytSdkUicNameUserInputInfo();
    name.msg = text;
    name.if_replace = ifReplace;
    int result = call(sdk, "UicJudgeUserInputName", name);
    if (result != 0) return "" + result;
    return name.msg_result_flag + " " + name.dirty_level + " " + name.msg;
  }

  // Until the words are loaded, everything is dirty.
  static void checkNames() throws Exception {
    await("the vocabulary", () -> judgeName("good", 1).equals("0 0 good"));
    expect("masked", judgeName(sample + " bad", 1), "2 12 " + sample + " ***");
    expect("not masked", judgeName("bad", 0), "2 12 bad");
    expect("clean, in any encoding", judgeName("😀", 1), "0 0 😀");
    expect("behind a NUL", judgeName("\0 bad", 0), "2 12 \0 bad");
    expect("too long", judgeName("x".repeat(65540), 1), "1");
  }

  static void checkChat() throws Exception {
    expectOf(sdk, 0, "UicInterfInit");
    checkNames();
    KytSdkUicChatUserInputInfo line = new KytSdkUicChatUserInputInfo();
    line.account_info = player("Ann");
    line.channel_id = line.account_info.channel_id;
    line.role_id = line.account_info.role_id;
    line.door_level = 1;
    line.msg = sample + " or bad";
    line.callback_data = bytes("my\0own");
    expectOf(sdk, 0, "UicJudgeUserInputChat", line);
    KytSdkUicChatJudgeResultInfo verdict = next();
    expect("chat", show(verdict), "{" + ANN + " 2 12 " + sample + " or *** my\0own}");

    line.msg = "good bad" + " ".repeat(65532); // in 16 bits, its length would be 4
    line.callback_data = new byte[65536];
    expectOf(sdk, 0, "UicJudgeUserInputChat", line);
    verdict = next();
    expect("a long line", verdict.msg.trim(), "good ***");
    expect("long callback data", verdict.callback_data.length, 1023);
  }

  static void checkText() throws Exception {
    expectOf(sdk, 0, "UicTextInterfInit");
    expectOf(sdk, 0, "UicInterfInit");
    checkNames();
    KytSdkUicTextUserInputInfo text = new KytSdkUicTextUserInputInfo();
    text.account_info = player("Ann");
    text.text = sample + " or bad";
    text.callback_data = bytes("mine");
    expectOf(sdk, 0, "UicJudgeUserInputText", text);
    KytSdkUicTextJudgeResultInfo verdict = next();
    expect("whose text", show(verdict.account_info), ANN);
    expect("text", verdict.err_code + " " + verdict.check_result + " " + verdict.filtered_text,
        "0 2 " + sample + " or ***");
    expect("its callback data", show(verdict.callback_data), "mine");
  }

  static void checkPicture() throws Exception {
    KytSdkPictureCheckInfo picture = new KytSdkPictureCheckInfo();
    picture.account_info = player("Ann");
    picture.scene_id = 11;
    picture.role_level = 12;
    picture.pic_type = 13;
    picture.role_name = "Ann";
    picture.head_pic_url = "head";
    picture.extra_data = "extra";
    picture.pic_url = "https://game.test/a.png";
    picture.callback_data = bytes("mine");
    expectOf(sdk, 0, "UicPicInterfInit");
    expectOf(sdk, 0, "UicJudgeUserInputPicture", picture);
    expect("picture", show(next()), "{" + ANN + " 0 105 seen  mine}");
    picture.role_name = "x".repeat(65536);
    expectOf(sdk, 1, "UicJudgeUserInputPicture", picture);
  }

  static void getLightFeature() throws Exception {
    KytSdkLightFeatureUserInfo user = new KytSdkLightFeatureUserInfo();
    user.account_info = player("Ann");
    LightFeatureBuf feature = new LightFeatureBuf();
    expectOf(sdk, 0, "LightFeatureInterfInit");
    expectOf(sdk, 0, "GetLightFeature", user, feature);
    expect("feature", show(feature), "{example 123456789 " + 0xCBF43926L + "}");
  }

  static void sendEvent() throws Exception {
    WlaxEventInfo event = new WlaxEventInfo();
    event.account_info = player("Ann");
    event.log_name = "trade";
    event.log_buf = "sold 😀";
    event.user_ext_data = new byte[1024];
    expectOf(sdk, 0, "WlaxInterfInit");
    expectOf(sdk, 0, "SendWlax", event);
    event.user_ext_data = new byte[1025];
    expectOf(sdk, 1, "SendWlax", event);
  }
}
