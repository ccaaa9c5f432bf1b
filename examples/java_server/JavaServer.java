// A game server in Java, to be copied together with the packages beside it. README.md says how it
// is built and run.
//
// Cleo logs in, her phone answers the backend's question, and she writes a line.
import static java.nio.charset.StandardCharsets.UTF_8;

import java.util.concurrent.CountDownLatch;
import java.util.concurrent.TimeUnit;
import kytsdk.jni.*;

public class JavaServer extends KytSdk {
  private static final int BACKEND_UNREACHABLE = 5043001; // the library runs, and keeps looking

  private final KytSdkAccountInfo cleo = player("Cleo");
  private final CountDownLatch awaited = new CountDownLatch(2); // a packet and a verdict

  public static void main(String[] arguments) throws InterruptedException {
    if (arguments.length != 1) {
      System.err.println("usage: JavaServer ADDRESS_OF_THE_BACKEND");
      System.exit(2);
    }
    System.loadLibrary("kyt_sdk");
    JavaServer game = new JavaServer();
    int started = game.start(arguments[0]);
    if (started != 0) {
      say(started == BACKEND_UNREACHABLE // a real game may go on, and repeat the inits later
          ? "No backend answers at " + arguments[0]
          : "The start answered " + started + ": see ~/.kyt_sdk/TEMP/kyt_sdk.log");
      System.exit(1);
    }
    boolean allCame = game.play();
    System.exit(game.UnLoad() == 0 && allCame ? 0 : 1);
  }

  private int start(String backend) {
    KytSdkInitInfo game = new KytSdkInitInfo();
    game.game_id = 1234;
    game.auth_token = "demo token";
    KytSdkAccessInfo access = new KytSdkAccessInfo();
    access.network_type = 1; // outside the provider's data centre
    access.backend_env_type = 1001; // production
    access.data_proxy_domain = access.busi_proxy_domain = backend;

    int result = LoadAndInit(game, access);
    if (result == 0) result = AntiInterfInit();
    if (result == 0) result = UicTextInterfInit();
    return result;
  }

  private boolean play() throws InterruptedException {
    say("Cleo logs in");
    KytSdkAddUserExInfo login = new KytSdkAddUserExInfo();
    login.account_info = cleo;
    login.role_name = "Cleo the Clever";
    AntiAddUser(login);

    KytSdkUicTextUserInputInfo line = new KytSdkUicTextUserInputInfo();
    line.account_info = cleo;
    line.text = "hello noob";
    say("Cleo writes \"" + line.text + "\"");
    UicJudgeUserInputText(line);

    boolean allCame = awaited.await(10, TimeUnit.SECONDS);
    say("Cleo is gone");
    KytSdkDelUserInfo logout = new KytSdkDelUserInfo();
    logout.account_info = cleo;
    AntiDelUser(logout);
    return allCame;
  }

  // A real game sends the packet here, and gets the answer later.
  @Override
  public int AntiSendDataToClient(KytSdkAntiSendDataInfo packet) {
    say("I hand \"" + new String(packet.anti_data, UTF_8) + "\" down, and pass the answer up");
    KytSdkRecvDataInfo answer = new KytSdkRecvDataInfo();
    answer.account_info = packet.account_info;
    answer.anti_data = "\0\0\0\1\0\37\0\0\0\7\0\0\0\0\0\0\0\0\0\0I play fair".getBytes(UTF_8);
    if (AntiRecvDataFromClient(answer) == 0) awaited.countDown();
    return 0;
  }

  @Override
  public int UicOnTextJudgeResult(KytSdkUicTextJudgeResultInfo verdict) {
    // After an error, nobody has judged the line, so nobody reads it.
    if (verdict.err_code == 0) say("The others read \"" + verdict.filtered_text + "\"");
    awaited.countDown();
    return 0;
  }

  private static KytSdkAccountInfo player(String openid) {
    KytSdkAccountInfo player = new KytSdkAccountInfo();
    player.account_id = new KytSdkAccountId();
    player.account_id.account = openid.getBytes(UTF_8);
    player.account_id.account_type = 6; // an openid
    player.plat_id = 1; // a phone
    player.game_id = 1234;
    return player;
  }

  private static void say(String text) {
    System.out.println("game     " + text);
  }
}
