import yufsdk.jni.*;

/** VajGame START finds its backend through the operator's file. */
public class VajGame extends Game {
  public static void main(String[] words) throws Exception {
    YufVajSdk sdk = new YufVajSdk();
    KytSdkVajInitInfo game = new KytSdkVajInitInfo();
    game.game_id = 1234;
    game.yuf_sdk_lib_dir = "/opt/game";
    expectOf(sdk, 0, words[0], game);
    expect("a feature of a library that runs", new YufSdk().WlaxInterfInit(), 0);
    expectOf(sdk, 0, "UnLoad");
    expect("one of a library that was released", new YufSdk().UicPicInterfInit(), 2);
    System.out.println("done");
  }
}
