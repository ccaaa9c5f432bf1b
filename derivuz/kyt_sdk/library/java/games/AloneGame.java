import kytsdk.jni.KytSdk;
import yufsdk.YufSdkServerTextCheckImpl;

/** AloneGame BACKEND: players write while the backend doesn't answer. */
public class AloneGame extends Game {
  static final int CHECK_CANT_START = 7;

  public static void main(String[] words) throws Exception {
    KytSdk sdk = new KytSdk();
    expect("start", sdk.LoadAndInit(game(), access(words[0])), 5043001);
    var checks = new YufSdkServerTextCheckImpl();
    var text = new StreamGame.Record(StreamGame.TEXTS);
    for (int i = 0; i < 100; ++i)
      expect("a text", checks.__yuf_sdk_server_judge_batch_multi_text(text), CHECK_CANT_START);
    expect("UnLoad", sdk.UnLoad(), 0);
    System.out.println("done");
  }
}
