import java.util.concurrent.atomic.AtomicInteger;
import kytsdk.jni.*;

/** EndingGame HOW BACKEND ends without an UnLoad of its main thread's. */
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
        return AntiRecvDataFromClient(packetOf("Ann")); // each packet brings the next
      }
    };
    expect("start", sdk.LoadAndInit(game(), access(words[1])), 0);
    expect("AntiInterfInit", sdk.AntiInterfInit(), 0);
    if (how.equals("exit_when_idle")) packets.set(500);
    int underWay = how.equals("exit_when_idle") ? 1 : 200;
    for (int i = 0; i < underWay; ++i) sdk.AntiRecvDataFromClient(packetOf("Ann"));

    await("the packets", () -> packets.get() > 500);
    System.out.println("done");
    if (how.startsWith("exit")) System.exit(0);
  }
}
