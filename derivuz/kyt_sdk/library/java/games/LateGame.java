import java.util.concurrent.atomic.AtomicInteger;
import kytsdk.jni.*;
import yufsdk.*;

/** LateGame BACKEND: calls that have failed for want of memory succeed when they are repeated. */
public class LateGame extends Game {
  public static void main(String[] words) throws Exception {
    AtomicInteger told = new AtomicInteger();
    KytSdk sdk = new KytSdk() {
      public int AntiSendDataToClient(KytSdkAntiSendDataInfo it) { return told.addAndGet(1); }
    };
    var safeMode = new YufSdkServerSafemodeImpl() {
      public int safe_mode_update_callback(YufSdkByteStream it) { return told.addAndGet(10); }
    };
    expect("start", sdk.LoadAndInit(game(), access(words[0])), 0);

    expect("without memory", sdk.AntiInterfInit(), 3);
    expect("packets", sdk.AntiInterfInit(), 0);
    sdk.AntiRecvDataFromClient(packetOf("Ann"));
    await("a packet", () -> told.get() == 1);

    expect("without memory", safeMode.__yuf_sdk_server_set_safe_mode_result_callback(), 3);
    expect("safe mode", safeMode.__yuf_sdk_server_set_safe_mode_result_callback(), 0);
    expectOf(safeMode, 0, "__yuf_sdk_server_get_safe_mode_info", StreamGame.session(2197));
    await("an update", () -> told.get() == 11);
    expect("UnLoad", sdk.UnLoad(), 0);
    System.out.println("done");
  }
}
