import java.util.concurrent.atomic.AtomicInteger;
import yufsdk.jni.*;

/** VajGame START: starts with the mobile product. The operator's file names the backend. */
public class VajGame extends Game {
  public static void main(String[] words) throws Exception {
    YufVajSdk sdk = new YufVajSdk();
    KytSdkVajInitInfo game = new KytSdkVajInitInfo();
    game.game_id = 1234;
    game.yuf_sdk_lib_dir = "/opt/game";
    expectOf(sdk, 0, words[0], game);
    expect("a feature of a library that runs", new YufSdk().WlaxInterfInit(), 0);

    AtomicInteger packets = new AtomicInteger();
    YufSdk features = new YufSdk() {
      public int AntiSendDataToClient(YufSdkAntiSendDataInfo it) { return packets.addAndGet(1); }
    };
    expect("packets", features.AntiInterfInit(), 0);
    expect("up", features.AntiRecvDataFromClient(packetOf("Ann")), 0);
    await("a packet for an object that has not started the library", () -> packets.get() == 1);
    expectOf(sdk, 0, "UnLoad");
    expectOf(sdk, 50431223, words[0], game);
    expect("one of a library that was released", new YufSdk().UicPicInterfInit(), 2);
    System.out.println("done");
  }
}
