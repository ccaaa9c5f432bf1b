// GameAndBackend: the fixture for tests of game programs that use many features, with a backend
// that answers them.
#pragma once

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
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/files/operators_file.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"
#include "testing/modules/module_files.h"

namespace game_and_backend {

using namespace kyt_sdk_impl::packets;

inline std::string data_for_client(const WireMessage& packet) {
  return packet.reply(300001, zeros(8) + u16(1) + u16(1) + u16(4) + "down").encode();
}

inline std::string safe_mode_status(const WireMessage& asked) {
  return asked.reply(300012, zeros(6) + u8(2) + u8(0) + u16(3) + "0123456789" + zeros(22)).encode();
}

inline std::string picture_verdict(const WireMessage& asked) {
  const auto request = std::make_unique<UicCheckReq>();
  request->unpack_from_buffer(asked.body.data(), asked.body.size(), nullptr);
  const auto text = [](const std::string& bytes) { return u32(bytes.size() + 1) + bytes + u8(0); };
  const std::string one_picture = u32(1) + u32(105) + u32(99);
  const std::string body = u32(0) + text("seen") + text(request->other_data_.callbackdata_) +
                           text("") + one_picture + u32(0);
  return asked.reply(20140048, body).encode();
}

inline std::string text_verdicts(const WireMessage& asked) {
  sec_pb_proto::SdkUicBatchMultiTextReqV5 request;
  request.ParseFromString(asked.body);
  sec_pb_proto::SdkUicBatchMultiTextResponseV5 answer;
  answer.set_callback_data_(request.other_data_().callback_data_());
  auto* const result = answer.add_batch_result_();
  result->set_check_ret_(1);
  result->set_result_text_("good or ###");
  return asked.reply(20140064, answer.SerializeAsString()).encode();
}

// The games run in the drive root. The operator's file and the key file lie there.
class GameAndBackend : public testing::Test {
 protected:
  GameAndBackend() { std::filesystem::current_path(root_.path()); }
  ~GameAndBackend() override { std::filesystem::current_path(folder_before_); }

  void write_operators_file() { ::write_operators_file(backend_.ip()); }

  // Provides keys, a vocabulary, a module and the backend's answers. The library logs everything.
  // `text_check` is XML with further settings of the text check.
  void provide_for_all_features(const std::string& text_check = "") {
    std::ofstream("kytsdk_keys.txt") << "ticket_mask 5A\n";
    write_vocabulary("vocabulary.txt", "12 bad 1\n");
    const std::string settings =
        "<log_config_><log_level_>1</log_level_><bill_output_>2</bill_output_></log_config_>"
        "<uic_config_><backend_check_timeout_>9000</backend_check_timeout_>" +
        text_check + "</uic_config_>";
    put_in_folder({{"feature.so", built_module("light_feature")},
                   {"feature.bin", "123456789"},
                   {"kyt_sdk_conf.xml",
                    config_with({{"light_feature", "feature.so", "feature.bin"}}, settings)}});
    backend_.answer(313030, data_for_client);
    backend_.answer(300042, safe_mode_status);
    backend_.answer(20140047, picture_verdict);
    backend_.answer(20140063, text_verdicts);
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

}  // namespace game_and_backend
