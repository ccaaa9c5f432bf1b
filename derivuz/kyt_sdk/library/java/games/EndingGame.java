import java.util.concurrent.atomic.AtomicInteger;
import kytsdk.jni.*;

/** EndingGame HOW BACKEND: ends in the way HOW. Its main thread never calls UnLoad. */
public class EndingGame extends Game {
  public static void main(String[] words) throws Exception {
    String how = words[0];
    AtomicInteger packets = new AtomicInteger();
    KytSdk sdk = new KytSdk() {
      public int AntiSendDataToClient(KytSdkAntiSendDataInfo packet) {
        boolean enough = packets.get() == 500;
        if (enough && how.equals("exit_in_callback")) {
          System.out.println("done");
          System.exit(0);
        }
        if (enough && how.equals("unload_in_callback")) {
          expect("UnLoad", UnLoad(), 0);
          System.gc();
        }
        packets.incrementAndGet();
        if (enough && how.equals("exit_when_idle")) return 0;
        return AntiRecvDataFromClient(packetOf("Ann")); // the backend answers with the next packet
      }
    };
    boolean callsProc = how.equals("exit_beside_proc");
    expectOf(sdk, 0, callsProc ? "LoadAndInitWithProc" : "LoadAndInit", game(), access(words[1]));
    expect("AntiInterfInit", sdk.AntiInterfInit(), 0);
    if (callsProc) repeat(sdk::proc);
    if (how.equals("exit_beside_calls")) repeat(() -> sdk.AntiRecvDataFromClient(packetOf("Bob")));
    if (how.equals("exit_with_unload_in_hook"))
      Runtime.getRuntime().addShutdownHook(new Thread(() -> expect("UnLoad", sdk.UnLoad(), 0)));
    if (how.equals("exit_when_idle")) packets.set(500);
    int underWay = how.equals("exit_when_idle") ? 1 : 200;
    for (int i = 0; i < underWay; ++i) sdk.AntiRecvDataFromClient(packetOf("Ann"));

    await("the packets", () -> packets.get() > 500);
    System.out.println("done");
    if (how.startsWith("exit")) System.exit(0);
  }

  static void repeat(Runnable call) {
    new Thread(() -> {
      while (true) call.run();
    }).start();
  }
}
