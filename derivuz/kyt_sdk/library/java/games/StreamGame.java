import static java.nio.charset.StandardCharsets.UTF_8;

import java.nio.ByteBuffer;
import java.nio.ByteOrder;
import java.util.Arrays;
import java.util.Queue;
import java.util.concurrent.ConcurrentLinkedQueue;
import yufsdk.*;

/**
 * StreamGame region|customized BACKEND: uses all of the server API. Its records are the bytes of
 * the structs in server_api.h. The numbers here are the sizes of these structs, and the places at
 * which their members begin.
 */
public class StreamGame extends Game {
  static final int PACKET = 2133;
  static final int PACKET_LIST = 213304;
  static final int TEXTS = 207203;
  static final byte UNTOUCHED = 0x55;

  static final Queue<YufSdkByteStream> told = new ConcurrentLinkedQueue<>();

  /** A record in a stream. */
  static class Record extends YufSdkByteStream {
    Record(int size) {
      data_ = new byte[size];
      offset_ = capacity_ = size;
    }

    Record(YufSdkByteStream stream) {
      data_ = stream.data_;
      offset_ = stream.offset_;
      capacity_ = stream.capacity_;
    }

    static Record output(int size) {
      Record record = new Record(size).offset(0);
      Arrays.fill(record.data_, UNTOUCHED);
      return record;
    }

    static Record aboutAnn(int size) {
      return new Record(size).put(0, "Ann").put(65, 6).put(69, 1).put(73, 1234).put(77, 5);
    }

    Record offset(int offset) {
      offset_ = offset;
      return this;
    }

    Record put(int at, String text) {
      System.arraycopy(bytes(text), 0, data_, at, bytes(text).length);
      return this;
    }

    Record put(int at, int number) {
      ByteBuffer.wrap(data_).order(ByteOrder.nativeOrder()).putInt(at, number);
      return this;
    }

    int number(int at) {
      return ByteBuffer.wrap(data_).order(ByteOrder.nativeOrder()).getInt(at);
    }

    String text(int at) {
      int end = at;
      while (data_[end] != 0) ++end;
      return text(at, end - at);
    }

    String text(int at, int length) {
      return new String(data_, at, length, UTF_8);
    }
  }

  static int hear(YufSdkByteStream stream) {
    told.add(stream);
    return 0;
  }

  static Record next(int size) throws Exception {
    await("a callback", () -> !told.isEmpty());
    Record record = new Record(told.remove());
    expect("sizes", record.data_.length + " " + record.offset_ + " " + record.capacity_,
        size + " 0 " + size);
    expect("player", record.text(0), "Ann");
    return record;
  }

  public static void main(String[] words) throws Exception {
    var core = new YufSdkServerAntiCheatCoreImpl();
    expect("before the start", core.__yuf_sdk_server_keep_alive_player(Record.aboutAnn(81)), -1);

    var server = new YufSdkServerImpl();
    Record game = new Record(132).put(0, 1234).put(4, "our token");
    Record place = new Record(8).put(0, 101).put(4, 1000);
    Record access = new Record(4104).put(0, words[1]).put(1024, words[1]);
    access.put(4096, 1001).put(4100, 1);
    expect("start", words[0].equals("region")
        ? server.__yuf_sdk_server_init(game, place)
        : server.__yuf_sdk_server_customized_init(game, access), 0);
    expect("extras", server.__yuf_sdk_server_extend_info(new Record(2112).put(2048, "Java")), 0);

    refuseWrongStreams(core);
    relayPackets(core);
    report();
    getLightFeature();
    getTicket();
    checkPicture();
    askForSafeMode();
    checkTexts();
    expect("deinit", server.__yuf_sdk_server_deinit(), 0);
    System.out.println("done");
  }

  static void refuseWrongStreams(YufSdkServerAntiCheatCoreImpl core) {
    Record longArray = Record.aboutAnn(82).offset(81);
    longArray.capacity_ = 81;
    Record noArray = Record.aboutAnn(81);
    noArray.data_ = null;
    for (Record wrong : new Record[] {Record.aboutAnn(81).offset(80), Record.aboutAnn(82),
                                      new Record(80).offset(81), longArray, noArray}) {
      expect("an input", core.__yuf_sdk_server_keep_alive_player(wrong), 20009);
    }
    for (Record wrong : new Record[] {Record.output(PACKET_LIST - 1),
                                      Record.output(PACKET_LIST).offset(1),
                                      Record.output(8).offset(-PACKET_LIST),
                                      Record.output(8).offset(Integer.MAX_VALUE)}) {
      expect("an output", core.__yuf_sdk_server_get_packet(wrong), 20009);
      expect("its array", wrong.data_[0], UNTOUCHED);
    }
    expect("no stream", core.__yuf_sdk_server_get_packet(null), 20004);
    expect("the first error counts", core.__yuf_sdk_server_add_player(noArray, null), 20009);
  }

  static void relayPackets(YufSdkServerAntiCheatCoreImpl core) throws Exception {
    Record ann = Record.aboutAnn(100).offset(81);
    expect("add", core.__yuf_sdk_server_add_player(ann, new Record(1024).put(0, "Ann")), 0);
    expect("alive", core.__yuf_sdk_server_keep_alive_player(ann), 0);
    Record up = Record.aboutAnn(PACKET).put(81, UP.length).put(85, new String(UP, UTF_8));
    for (int i = 0; i < 3; ++i) expect("up", core.__yuf_sdk_server_on_packet_received(up), 0);

    Record list = Record.output(PACKET_LIST);
    int[] fetched = {0};
    await("the packets", () -> {
      expect("fetch", core.__yuf_sdk_server_get_packet(list), 0);
      for (int i = 0, at = 4; i < list.number(0); ++i, at += PACKET) {
        expect("down", list.text(at) + " " + list.text(at + 85, list.number(at + 81)), "Ann down");
        expect("behind a packet", list.data_[at + 89], UNTOUCHED);
      }
      return (fetched[0] += list.number(0)) == 3;
    });
    expect("delete", core.__yuf_sdk_server_delete_player(ann), 0);
  }

  static void report() {
    var events = new YufSdkServerGameEventImpl();
    Record event = Record.aboutAnn(32977).put(81, "login").put(209, "Ann is here");
    expect("events", events.__yuf_sdk_server_init_game_event(), 0);
    expect("event", events.__yuf_sdk_server_report_game_event(event), 0);

    var sessions = new YufSdkServerGameSessionImpl();
    expect("sessions", sessions.__yuf_sdk_server_init_game_session(), 0);
    expect("session", sessions.__yuf_sdk_server_report_game_session(session(2201)), 0);
  }

  static Record session(int size) {
    return Record.aboutAnn(size).put(81, "192.0.2.7").put(145, 3).put(149, "abc");
  }

  static void getLightFeature() {
    var features = new YufSdkServerLightFeatureImpl();
    Record feature = Record.output(131336);
    expect("features", features.__yuf_sdk_server_init_light_feature(), 0);
    expect("feature", features.__yuf_sdk_server_get_light_feature(
        Record.aboutAnn(81), new Record(256).put(0, "1.2.3"), feature), 0);
    expect("its data", feature.text(4, feature.number(0)), "123456789");
    expect("behind its data", feature.data_[13], UNTOUCHED);
    expect("its name", feature.text(131076), "example");
    expect("its checksum", feature.number(131332), 0xCBF43926);
  }

  static void getTicket() {
    var tickets = new YufSdkServerTicketImpl();
    Record ticket = Record.output(1028);
    expect("tickets", tickets.__yuf_sdk_server_init_ticket(), 0);
    expect("ticket", tickets.__yuf_sdk_server_get_ticket(Record.aboutAnn(81), ticket), 0);
    expect("it is Base64", ticket.text(4).matches("[\\w+/]{50,}=*"), true);
    expect("its length", ticket.number(0), ticket.text(4).length() + 1);
  }

  static void checkPicture() throws Exception {
    var first = new YufSdkServerPictureCheckImpl() {
      public int picture_check_result_callback(YufSdkByteStream verdict) { return hear(verdict); }
    };
    Record picture = Record.aboutAnn(5225).put(2149, "https://game.test/a.png");
    expect("too much", first.__yuf_sdk_server_uic_picture_check(picture.put(4197, 1024)), 100104);

    var second = new YufSdkServerPictureCheckImpl();
    expect("set", second.__yuf_sdk_server_set_recv_uic_picture_check_result_callback(), 0);
    picture.put(4197, 4).put(4201, "mine");
    expect("picture", second.__yuf_sdk_server_uic_picture_check(picture), 0);
    Record verdict = next(1757);
    expect("its verdict", verdict.number(213) + " " + verdict.text(733), "105 mine");
  }

  static void askForSafeMode() throws Exception {
    var safeMode = new YufSdkServerSafemodeImpl() {
      public int safe_mode_update_callback(YufSdkByteStream update) {
        hear(update);
        throw new IllegalStateException("the game stumbles");
      }
    };
    expect("no callback", safeMode.__yuf_sdk_server_get_safe_mode_info(session(2197)), 100104);
    expect("set", safeMode.__yuf_sdk_server_set_safe_mode_result_callback(), 0);
    expect("safe mode", safeMode.__yuf_sdk_server_get_safe_mode_info(session(2197)), 0);
    Record update = next(121);
    expect("its update", update.number(81) + " " + update.text(89), "2 012345678");
  }

  static void checkTexts() throws Exception {
    var checks = new YufSdkServerTextCheckImpl() {
      public int text_check_result_callback(YufSdkByteStream verdicts) { return hear(verdicts); }
    };
    Record texts = Record.aboutAnn(TEXTS).put(2149, "good or bad");
    expect("set", checks.__yuf_sdk_server_set_recv_batch_multi_text_result_callback(), 0);
    expect("no texts", checks.__yuf_sdk_server_judge_batch_multi_text(texts), 100102);
    expect("texts", checks.__yuf_sdk_server_judge_batch_multi_text(texts.put(2141, 1)), 0);
    expect("their verdict", next(156485).text(741), "good or ###");
  }
}
