import java.nio.file.Files;
import java.nio.file.Path;
import kytsdk.jni.*;
import yufsdk.YufSdkServerImpl;
import yufsdk.jni.*;

/** OddGame BACKEND: passes nulls, and objects that lack fields. Each call returns a code for it. */
public class OddGame extends Game {
  static final KytSdk sdk = new KytSdk();
  static final Object NULL = null;
  static final Object EMPTY = new Object();

  static class AboutAnn {
    KytSdkAccountInfo account_info = player("Ann");
  }

  // The library reads fields in a fixed order. These classes have the first ones, and a case below
  // adds the field that it tries.
  static class Chat extends AboutAnn {
    int msg_category, channel_id, client_ip, role_level, door_level;
    long role_id;
    String role_name;
  }

  static class Text extends AboutAnn {
    int scene_id, role_level, pic_type;
    String role_name;
    byte[] callback_data;
  }

  public static void main(String[] words) throws Exception {
    String[] requests = {"AntiAddUser", "AntiTickUser", "AntiDelUser", "AntiRecvDataFromClient",
        "UicJudgeUserInputChat", "UicJudgeUserInputName", "UicJudgeUserInputText",
        "UicJudgeUserInputPicture", "SendWlax"};
    String[] inits = {"AntiInterfInit", "UicInterfInit", "UicTextInterfInit", "UicPicInterfInit",
        "LightFeatureInterfInit", "WlaxInterfInit"};

    refuseStarts(words[0]);
    for (String init : inits) expectOf(sdk, 2, init); // the library hasn't started yet
    expectOf(sdk, 0, "LoadAndInit", game(), access(words[0]));
    expectOf(sdk, 2, "AntiRecvDataFromClient", packetOf("Ann")); // before AntiInterfInit
    for (String init : inits) expectOf(sdk, 0, init);

    for (String request : requests) {
      expectOf(sdk, 2, request, NULL);
      expectOf(sdk, 2, request, EMPTY);
      expectOf(sdk, request.equals("AntiDelUser") ? 0 : 2, request, new AboutAnn());
    }
    readAccounts();
    readRequests();
    readStreams();

    await("the line about the missing callback", () -> {
      sdk.AntiRecvDataFromClient(packetOf("Ann"));
      return new String(Files.readAllBytes(Path.of("TEMP/kyt_sdk.log"))).contains(" method id");
    });
    expectOf(sdk, 0, "UnLoad");
    System.out.println("done");
  }

  static void refuseStarts(String backend) throws Exception {
    expectOf(sdk, -10002, "Init", NULL);
    expectOf(sdk, -10003, "LoadAndInit", game(), NULL);
    expectOf(sdk, -10004, "Init", new Object() { long game_id; });
    expectOf(sdk, -10005, "Init", new Object() { int game_id; });
    expectOf(sdk, -10006, "Init", new KytSdkInitInfo());
    expectOf(sdk, -10007, "LoadAndInit", game(), EMPTY);
    expectOf(sdk, -10008, "LoadAndInit", game(), new Object() { int network_type; });
    expectOf(sdk, -10009, "InitWithDomain", new Object() { int game_id; String auth_token = ""; });

    int result = -10010;
    for (String domain : new String[] {"data", "busi", "test_data", "test_busi"}) {
      KytSdkAccessInfo access = access(backend);
      access.network_type = 2; // is wrong, too, but the library looks at it last
      access.getClass().getField(domain + "_proxy_domain").set(access, null);
      expectOf(sdk, result, "LoadAndInit", game(), access);
      result -= 2;
    }
    KytSdkAccessInfo access = access(backend);
    access.backend_env_type = 7;
    expectOf(sdk, 10000007, "LoadAndInit", game(), access);
    access.network_type = 2;
    expectOf(sdk, 1000002, "LoadAndInit", game(), access);

    YufVajSdk vaj = new YufVajSdk();
    expectOf(vaj, -10002, "LoadAndInit", NULL);
    expectOf(vaj, -10003, "LoadAndInit", EMPTY);
    expectOf(vaj, -10004, "LoadAndInit", game());
    expectOf(vaj, -10005, "LoadAndInit", new KytSdkVajInitInfo());
  }

  static void readAccounts() throws Exception {
    AboutAnn request = new AboutAnn();
    for (byte[] account : new byte[][] {new byte[0], null}) {
      request.account_info.account_id.account = account;
      expectOf(sdk, 2, "AntiDelUser", request);
    }
    request.account_info.account_id = null;
    expectOf(sdk, 2, "AntiDelUser", request);
    request.account_info = null;
    expectOf(sdk, 2, "AntiDelUser", request);

    YufSdkAccountInfo other = new YufSdkAccountInfo();
    other.account_id = new YufSdkAccountId();
    other.account_id.account = bytes("Bob");
    expectOf(sdk, 0, "AntiDelUser", new Object() { YufSdkAccountInfo account_info = other; });
    expectOf(sdk, 0, "AntiDelUser", new AboutAnn());
  }

  static void readRequests() throws Exception {
    expectOf(sdk, 2, "AntiRecvDataFromClient", new AboutAnn() { byte[] anti_data; });
    expectOf(sdk, 2, "AntiRecvDataFromClient", new AboutAnn() { byte[] anti_data = {}; });

    expectOf(sdk, 1, "UicJudgeUserInputChat", new Chat() { String msg; });
    expectOf(sdk, 2, "UicJudgeUserInputChat", new Chat() { String msg = "hi"; byte[] game_data; });
    expectOf(sdk, 1, "UicJudgeUserInputName", new KytSdkUicNameUserInputInfo());
    expectOf(sdk, 3, "UicJudgeUserInputName", new Object() { String msg = "hi"; });
    expectOf(sdk, 1, "UicJudgeUserInputText", new Text() { String text; });
    expectOf(sdk, 0, "UicJudgeUserInputText", new Text() { String text = "and no more"; });
    expectOf(sdk, 1, "UicJudgeUserInputPicture", new Text() { String head_pic_url, pic_url; });
    expectOf(sdk, 2, "UicJudgeUserInputPicture", new Text() { String pic_url = "a"; });
    expectOf(sdk, 0, "UicJudgeUserInputPicture", new Text() { String head_pic_url, pic_url = ""; });

    expectOf(sdk, 1, "SendWlax", new AboutAnn() { String log_name; });
    expectOf(sdk, 1, "SendWlax", new AboutAnn() { String log_name = "a", log_buf; });

    Object user = new AboutAnn() { String client_version; };
    expectOf(sdk, 2, "GetLightFeature", NULL, new LightFeatureBuf());
    expectOf(sdk, 2, "GetLightFeature", new AboutAnn(), new LightFeatureBuf());
    expectOf(sdk, 2, "GetLightFeature", user, NULL);
    expectOf(sdk, 3, "GetLightFeature", user, EMPTY);
  }

  static void readStreams() throws Exception {
    YufSdkServerImpl server = new YufSdkServerImpl();
    String method = "__yuf_sdk_server_extend_info";
    expectOf(server, 20006, method, EMPTY);
    expectOf(server, 20007, method, new Object() { byte[] data_; });
    expectOf(server, 20008, method, new Object() { byte[] data_; int offset_; });
  }
}
