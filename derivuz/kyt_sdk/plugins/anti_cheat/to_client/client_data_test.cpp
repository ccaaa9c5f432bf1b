// What the game's callback gets of the backend's data for clients.
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/client_data.h"

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/sink.ksb.h"

namespace kyt_sdk_impl {
namespace {

using commands::kDataForClient, commands::kMoreDataForClient;
using namespace packets;

// Sends frames down as the backend would, then looks at both ends: at_client() has what the game's
// callback got, and answers() what went back to the backend.
class DataForClient : public AntiCheatRoad {
 protected:
  static std::string body(const std::string& data, uint16_t to_busi_id = 1,
                          uint16_t from_busi_id = 1) {
    // The fields before the data take 14 bytes. The 12 is the room id, which comes back in the
    // punish result. The last number is the length of the data.
    return u16(0) + u16(12) + u32(0) + u16(to_busi_id) + u16(from_busi_id) +
           u16(static_cast<uint16_t>(data.size())) + data;
  }

  // The sender {77, 8} and the transaction id 99 are fixed because answers() expects the same
  // values in what the backend gets.
  static WireMessage message(uint32_t command, uint16_t plat_id, std::string body) {
    return {.command = command,
            .sender = {77, 8},
            .transaction_id = 99,
            .body = std::move(body),
            .player = WirePlayer{.account = "Ann", .plat_id = plat_id}};
  }

  // Returns what the backend was told, in words.
  Packets answers() {
    Packets answers;
    // The order of the messages is kept, so a case also checks that the punish result goes out
    // before the ack.
    for (const WireMessage& message : at_backend()) {
      EXPECT_EQ(message.backfill_transaction_id, 99u);
      // This result has a body of its own and is no DataToClientAck, so it is kept as raw bytes
      // behind a word that marks it.
      if (message.command == commands::kPunishResult) {
        answers.push_back("punished " + message.body);
        continue;
      }
      EXPECT_EQ(message.command, commands::kDataToClientAck);
      EXPECT_EQ(message.receiver, (WireService{77, 8}));
      DataToClientAck ack;
      EXPECT_EQ(ack.unpack_from_buffer(message.body.data(), message.body.size(), nullptr), 0);
      answers.push_back(std::to_string(ack.err_code_) + " " + ack.err_msg_);
    }
    return answers;
  }
};

void dp_down(Config& config) { config.channel_config_.is_diff_down_proto_type_ = 1; }
void plain_dp_down(Config& config) {
  dp_down(config);
  config.channel_config_.is_dp_anti_data_merge_ = 0;
}
// The case with this setting expects neither data for the game nor an answer for the backend.
void closed(Config& config) { config.base_config_.close_interf_value_ = 0x1000; }

// Returns one piece of `data` in the form in which a PC client gets it.
std::string piece_of(const std::string& data, int index, const std::string& part) {
  // Rounds up: 5 bytes give 16388 / 16384 = 1 piece, and 40000 bytes give 56383 / 16384 = 3.
  const auto count = static_cast<uint8_t>((data.size() + 16383) / 16384);
  // The checksum is that of all the data, so it is the same in each piece. The 16384 is the size
  // of a full piece, also in a shorter last one; the length of the part itself follows it.
  const std::string head = u32(checksum(data)) + u8(count) + u8(index) + u16(16384);
  std::string piece = package(0x10000000, head + u16(static_cast<uint16_t>(part.size())) + part);
  return piece.replace(10, 4, zeros(4));  // no sequence number
}

// Each case is one frame with the settings and the game's answer that it needs. It checks the data
// at the client and the answers together, since an error may show at only one end.
TEST_F(DataForClient, ReachesTheGame) {
  constexpr uint16_t kMobile = 1;
  constexpr uint16_t kPc = 2;
  // Long enough for two full pieces and a shorter one: 16384 + 16384 + 7232 bytes.
  const std::string big(40000, 'b');
  const Packets pieces = {piece_of(big, 0, big.substr(0, 16384)),
                          piece_of(big, 1, big.substr(16384, 16384)),
                          piece_of(big, 2, big.substr(32768))};
  const struct {
    const char* what;
    uint32_t command;
    uint16_t plat_id;
    std::string body;
    Packets at_client;
    Packets answers;
    Settings settings = nullptr;
    // What the game's callback returns. With 7, the callback still gets "hello", but the backend
    // is told of a failure.
    int32_t game_answer = 0;
  } kCases[] = {
      {"for a phone", kDataForClient, kMobile, body("hello"), {"hello"}, {"0 success"}},
      {"the other command", kMoreDataForClient, kMobile, body("hello"), {"hello"}, {"0 success"}},
      {"for business 10", kDataForClient, kMobile, body("hello", 10), {"hello"}, {"0 success"}},
      {"a punishment",
       kDataForClient,
       kMobile,
       body("hello", 1, 20),
       {"hello"},
       {"punished " + u32(12) + u32(0), "0 success"}},
      {"the game refuses",
       kDataForClient,
       kMobile,
       body("hello"),
       {"hello"},
       {"50431604 call send_data_to_client fail"},
       nullptr,
       7},
      {"a body cut short",
       kDataForClient,
       kMobile,
       body("hello").substr(0, 15),
       {},
       {"50431211 forward_pkg unpack fail"}},
      {"a closed interface", kDataForClient, kMobile, body("hello"), {}, {}, closed},

      {"for a PC",
       kDataForClient,
       kPc,
       body("hello"),
       {piece_of("hello", 0, "hello")},
       {"0 success"}},
      {"in pieces", kDataForClient, kPc, body(big), pieces, {"0 success"}},
      {"behind a dp head",
       kMoreDataForClient,
       kPc,
       body("hello"),
       {zeros(4) + u16(5) + u16(0) + u8(1) + "hello"},
       {"0 success"},
       dp_down},
      {"only that command",
       kDataForClient,
       kPc,
       body("hello"),
       {piece_of("hello", 0, "hello")},
       {"0 success"},
       dp_down},
      {"as it is", kMoreDataForClient, kPc, body("hello"), {"hello"}, {"0 success"}, plain_dp_down},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    configure(c.settings);
    // Set anew for each case, or the 7 of the refusing game would spoil the cases after it.
    game_answer = c.game_answer;
    send_down(message(c.command, c.plat_id, c.body));
    EXPECT_EQ(at_client(), c.at_client);
    EXPECT_EQ(answers(), c.answers);
  }
}

// The road has to pass milliseconds, so the seconds in kNow are multiplied by 1000. The client is
// a mobile one, whose data arrive without heads, so the time can be compared directly at byte 14.
TEST_F(DataForClient, GetsTheTimeIfItMeasuresTheDelay) {
  send_down(message(kDataForClient, 1, body(u16(120) + zeros(20))));
  const std::string time = number(uint64_t{kNow} * 1000);
  EXPECT_EQ(at_client(), (Packets{u16(120) + zeros(12) + time}));
}

// The drop needs the setting, the front end and a PC client together. The backend isn't answered
// either.
TEST_F(DataForClient, IsDroppedForPcPlayersOfTheHopvexFrontEnd) {
  configure([](Config& config) { config.base_config_.is_hopvex_drop_mmog_data_ = 1; });
  KytSdkFramework::set_init_by_hopvex(true);
  send_down(message(kDataForClient, 2, body("hello")));
  EXPECT_TRUE(at_client().empty());
  EXPECT_TRUE(at_backend().empty());
  // The flag is set through the class and not through the fixture, so it is put back for later
  // tests. The checks above are EXPECTs, which let the test run on to this line even if they fail.
  KytSdkFramework::set_init_by_hopvex(false);
}

}  // namespace
}  // namespace kyt_sdk_impl
