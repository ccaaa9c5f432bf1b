import static java.nio.charset.StandardCharsets.UTF_8;

import java.lang.reflect.Method;
import java.util.Objects;
import java.util.StringJoiner;
import java.util.concurrent.Callable;
import kytsdk.jni.*;

/** What the games share. A game prints only "done", unless something is wrong. */
public class Game {
  /** A packet of a protection module, which the backend answers with "down". */
  static final byte[] UP = bytes("\0\0\0\1\0\26\0\0\0\7\0\0\0\0\0\0\0\0\0\0up");

  /** Runs again and again while the game waits. A game that drives the library calls proc here. */
  static Callable<?> eachFrame = () -> null;

  static {
    System.load(System.getProperty("library"));
  }

  static void expect(String what, Object found, Object expected) {
    if (Objects.equals(found, expected)) return;
    System.out.println(what + ": " + found + ", not " + expected);
  }

  static void await(String what, Callable<Boolean> condition) throws Exception {
    for (long end = System.nanoTime() + 20_000_000_000L; !condition.call(); Thread.sleep(1)) {
      if (System.nanoTime() > end) throw new AssertionError("waited in vain for " + what);
      eachFrame.call();
    }
  }

  /** Calls a method by its name, since KytSdk and YufSdk have no common type. */
  static int call(Object sdk, String name, Object... arguments) throws Exception {
    for (Method method : sdk.getClass().getMethods()) {
      if (method.getName().equals(name)) return (int) method.invoke(sdk, arguments);
    }
    throw new NoSuchMethodException(name);
  }

  static void expectOf(Object sdk, int result, String name, Object... arguments) throws Exception {
    expect(name, call(sdk, name, arguments), result);
  }

  static KytSdkInitInfo game() {
    KytSdkInitInfo game = new KytSdkInitInfo();
    game.game_id = 1234;
    game.auth_token = "a token that is too long";
    return game;
  }

  static KytSdkAccessInfo access(String backend) {
    KytSdkAccessInfo access = new KytSdkAccessInfo();
    access.network_type = 1;
    access.backend_env_type = 101;
    access.test_data_proxy_domain = access.test_busi_proxy_domain = backend;
    return access;
  }

  static KytSdkAccountInfo player(String account) {
    KytSdkAccountInfo player = new KytSdkAccountInfo();
    player.account_id = new KytSdkAccountId();
    player.account_id.account = bytes(account);
    player.account_id.account_type = 6;
    player.plat_id = 1;
    player.game_id = 1234;
    player.world_id = 5;
    player.channel_id = 7;
    player.role_id = 1L << 40;
    return player;
  }

  static KytSdkRecvDataInfo packetOf(String account) {
    KytSdkRecvDataInfo packet = new KytSdkRecvDataInfo();
    packet.account_info = player(account);
    packet.anti_data = UP;
    return packet;
  }

  static byte[] bytes(String text) {
    return text.getBytes(UTF_8);
  }

  /** An object's fields in the order of their declaration: "{{Ann 6} 1 1234 ...}". */
  static String show(Object value) throws Exception {
    if (value instanceof byte[]) return new String((byte[]) value, UTF_8);
    if (value == null || value.getClass().getClassLoader() == null) return String.valueOf(value);
    StringJoiner text = new StringJoiner(" ", "{", "}");
    for (var field : value.getClass().getFields()) text.add(show(field.get(value)));
    return text.toString();
  }
}
