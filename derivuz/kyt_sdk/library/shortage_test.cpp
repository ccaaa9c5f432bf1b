// Many short games, in each of which another allocation or system call fails. The game must not
// crash, and the library must work when the shortage is over.
//
// A usual run tries a sample of the calls, and KYT_EVERY_FAILURE=1 tries them all. KYT_COLD_CURL=1
// adds the calls with which libcurl and OpenSSL set themselves up. One of these does crash the
// game: OpenSSL 3.0 uses a lock that it could not allocate, in CONF_modules_load().
#include <gtest/gtest.h>

#include <fstream>
#include <memory>
#include <tuple>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "testing/backend/packed_record.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"

namespace {

namespace commands = kyt_sdk_impl::commands;

std::string answer_packet(const WireMessage& packet) {
  return packet.reply(commands::kDataForClient, std::string("\0\0\0\0\0\0\0\0\0\1\0\1\0\4down", 18))
      .encode();
}

std::string answer_text(const WireMessage& message) {
  const auto request = std::make_unique<UicCheckReq>();
  request->unpack_from_buffer(message.body.data(), message.body.size(), nullptr);
  const auto answer = std::make_unique<UicCheckBatchRsp>();
  answer->construct();
  strcpy(answer->callbackdata_, request->other_data_.callbackdata_);
  answer->text_result_cnt_ = 1;
  return message.reply(commands::kTextReply, packed_record(*answer)).encode();
}

class Shortage : public testing::TestWithParam<std::tuple<std::string, std::string>> {
 protected:
  // The game masks its dirty word only if the library has read all four files that are written
  // here.
  Shortage() {
    write_test_keys();
    write_encrypted_vocabulary("words.txt", "12 bad 1\n");
    write_vocabulary("special_words.txt", "★\n");
    std::ofstream(root_.path() + "/TEMP/kytsdk_cfg/kyt_sdk_conf.xml")
        << "<Config><uic_config_><vocabulary_enc_path_>words.txt</vocabulary_enc_path_>"
           "<backend_check_timeout_>100</backend_check_timeout_></uic_config_></Config>";
    backend_.answer(commands::kChannelData, answer_packet);
    backend_.answer(commands::kTextRequest, answer_text);
  }

  const TempRoot root_;
  StandInBackend backend_;
};

TEST_P(Shortage, LeavesTheGameAliveAndTheLibraryWorking) {
  const auto& [what, how_long] = GetParam();
  const char* const lives = getenv("KYT_EVERY_FAILURE") ? "1000000" : "48";
  const GameRun run = run_game({SHORT_OF_GAME, backend_.ip(), what, how_long, lives}, kSmallStack);
  EXPECT_EQ(run.exit_code, 0);
  EXPECT_EQ(run.output, "");
}

INSTANTIATE_TEST_SUITE_P(Of, Shortage,
                         testing::Combine(testing::Values("memory", "system"),
                                          testing::Values("once", "awhile", "forever")),
                         [](const auto& info) {
                           return std::get<0>(info.param) + "_" + std::get<1>(info.param);
                         });

}  // namespace
