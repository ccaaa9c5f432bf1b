// Games that were built for the server API, or for the C++ object, beside a backend.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "derivuz/kyt_sdk/plugins/testing/packets.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"
#include "testing/eventually.h"
#include "testing/modules/module_files.h"
#include "testing/stand_in_backend.h"
#include "testing/temp_root.h"
#include "testing/vocabulary_writer.h"

namespace {

using namespace kyt_sdk_impl::packets;

std::string data_for_client(const WireMessage& packet) {
  return packet.reply(300001, zeros(8) + u16(1) + u16(1) + u16(4) + "down").encode();
}

std::string safe_mode_status(const WireMessage& asked) {
  return asked.reply(300012, zeros(6) + u8(2) + u8(0) + u16(3) + "0123456789" + zeros(22)).encode();
}

std::string picture_verdict(const WireMessage& asked) {
  const auto request = std::make_unique<UicCheckReq>();
  request->unpack_from_buffer(asked.body.data(), asked.body.size(), nullptr);
  const auto text = [](const std::string& bytes) { return u32(bytes.size() + 1) + bytes + u8(0); };
  const std::string one_picture = u32(1) + u32(105) + u32(99);
  const std::string body = u32(0) + text("seen") + text(request->other_data_.callbackdata_) +
                           text("") + one_picture + u32(0);
  return asked.reply(20140048, body).encode();
}

std::string text_verdicts(const WireMessage& asked) {
  sec_pb_proto::SdkUicBatchMultiTextReqV5 request;
  request.ParseFromString(asked.body);
  sec_pb_proto::SdkUicBatchMultiTextResponseV5 answer;
  answer.set_callback_data_(request.other_data_().callback_data_());
  auto* const result = answer.add_batch_result_();
  result->set_check_ret_(1);
  result->set_result_text_("good or ###");
  return asked.reply(20140064, answer.SerializeAsString()).encode();
}

// Games run in the drive root, where the operator's file and the keys lie.
class GameAndBackend : public testing::Test {
 protected:
  GameAndBackend() { std::filesystem::current_path(root_.path()); }
  ~GameAndBackend() override { std::filesystem::current_path(folder_before_); }

  void write_operators_file() {
    std::ofstream("kyt_sdk_local_conf.xml")
        << "<LocalConfig><game_id_>1234</game_id_><auth_token_>a file's secret</auth_token_>"
        << "<data_proxy_domain_>" << backend_.ip() << "</data_proxy_domain_>"
        << "<busi_proxy_domain_>" << backend_.ip() << "</busi_proxy_domain_></LocalConfig>";
  }

  void expect_at_backend(const std::map<uint32_t, ptrdiff_t>& how_often) {
    for (const auto& [command, times] : how_often) {
      EXPECT_TRUE(eventually([&] {
        return std::ranges::count(backend_.wait_for_messages(0), command, &WireMessage::command) ==
               times;
      })) << command;
    }
    EXPECT_TRUE(backend_.faults().empty());
  }

  const std::filesystem::path folder_before_ = std::filesystem::current_path();
  const TempRoot root_;
  StandInBackend backend_;
};

class ServerApiGame : public GameAndBackend, public testing::WithParamInterface<std::string> {};

TEST_P(ServerApiGame, UsesEverythingAndLeavesNoSecretInTheLog) {
  if (!GetParam().ends_with("customized")) write_operators_file();
  std::ofstream("kytsdk_keys.txt") << "ticket_mask 5A\n";
  write_vocabulary("vocabulary.txt", "12 bad 1\n");
  const std::string settings =
      "<log_config_><log_level_>1</log_level_><bill_output_>2</bill_output_></log_config_>"
      "<uic_config_><backend_check_timeout_>9000</backend_check_timeout_></uic_config_>";
  put_in_folder({{"feature.so", built_module("light_feature")},
                 {"feature.bin", "123456789"},
                 {"kyt_sdk_conf.xml",
                  config_with({{"light_feature", "feature.so", "feature.bin"}}, settings)}});
  backend_.answer(313030, data_for_client);
  backend_.answer(300042, safe_mode_status);
  backend_.answer(20140047, picture_verdict);
  backend_.answer(20140063, text_verdicts);

  const GameRun run = run_game({SERVER_API_GAME, GetParam(), backend_.ip()}, kSmallStack);
  ASSERT_EQ(run.exit_code, 0);
  const size_t last_word = run.output.rfind(' ') + 1;
  EXPECT_EQ(run.output.substr(0, last_word),
            "extras:0 \n"
            "add:0 alive:0 up:0 delete:0 Ann=down\n"
            "add:0 alive:0 up:0 delete:0 Bob=down\n"
            "events:0 event:0 sessions:0 session:0 \n"
            "features:0 feature:0 example=123456789/cbf43926\n"
            "set:0 safe:0 Ann=2/3/012345678\n"
            "set:0 picture:0 Ann=0/seen/105/mine\n"
            "set:0 texts:0 Ann=1/good or ###/mine\n"
            "tickets:0 ticket:0 ");
  expect_at_backend({{310039, 2},
                     {310043, 2},
                     {310041, 2},
                     {90009, 1},
                     {4320002, 1},
                     {4330001, 1},
                     {57040002, 1}});

  const std::string ticket = run.output.substr(last_word);
  EXPECT_GT(ticket.size(), 50u);
  Files written = files_in("C:\\TEMP");
  EXPECT_NE(written["kyt_sdk.log"].find("get ticket"), std::string::npos);
  for (const auto& [name, content] : written) {
    if (name.ends_with(".so")) continue;
    EXPECT_EQ(content.find("'s secret"), std::string::npos) << name;
    EXPECT_EQ(content.find(ticket.substr(0, 40)), std::string::npos) << name;
  }
}

INSTANTIATE_TEST_SUITE_P(StartedBy, ServerApiGame,
                         testing::Values("yuf", "wezo", "without_proc", "yuf_customized",
                                         "wezo_customized"),
                         [](const auto& info) { return info.param; });

using AntibotGame = GameAndBackend;

TEST_F(AntibotGame, FindsEachOperationInItsSlot) {
  write_operators_file();
  backend_.answer(313030, [](const WireMessage& packet) {
    const std::string order = zeros(8) + u32(2) + u32(60) + u16(0) + u16(4) + "fast";
    return data_for_client(packet) + packet.reply(300003, order).encode();
  });
  const GameRun run = run_game({ANTIBOT_GAME}, kSmallStack);
  EXPECT_EQ(run.exit_code, 0);
  EXPECT_EQ(run.output,
            "0=0 1=key 3=0 down:1234/5/77 fast:1234/5/77 2=0 4=0 5=0 8=0 9=0 "
            "10=1 11=1 12=0 13=0 14=0 14=-1 15=0 zero:1/2/3 one:1/2/3 ");
  expect_at_backend({{310039, 1}, {300004, 1}, {310041, 1}});
}

TEST_F(AntibotGame, HasItsPlayersAlsoWithoutABackend) {
  write_operators_file();
  backend_.stop();
  const GameRun run = run_game({ANTIBOT_GAME, "briefly"});
  EXPECT_EQ(run.exit_code, 0);
  EXPECT_TRUE(run.output.starts_with("0=5043001 1=key 3=0 ")) << run.output;
}

}  // namespace
