// GameAndBackend: the fixture for tests of game programs that use many features, with a backend
// that answers them.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "derivuz/kyt_sdk/plugins/testing/packets.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/safemode.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"
#include "testing/backend/packed_record.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/files/operators_file.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"
#include "testing/modules/module_files.h"

namespace game_and_backend {

using namespace kyt_sdk_impl::packets;

namespace commands = kyt_sdk_impl::commands;

inline std::string data_for_client(const WireMessage& packet) {
  SendToSdk data{};
  data.to_busi_id_ = 1;  // the player's client
  data.data_len_ = 4;
  memcpy(data.data_, "down", 4);
  return packet.reply(commands::kDataForClient, packed_record(data)).encode();
}

inline std::string safe_mode_status(const WireMessage& asked) {
  RspSafemodeStatus status{};
  status.stat_level_ = 2;
  status.event_type_ = 3;
  memcpy(status.safe_code_, "0123456789", sizeof(status.safe_code_));
  return asked.reply(commands::kSafeModeStatus, packed_record(status)).encode();
}

inline std::string picture_verdict(const WireMessage& asked) {
  UicCheckBatchRsp verdict{};
  strcpy(verdict.err_msg_, "seen");
  strcpy(verdict.callbackdata_, unpacked_record<UicCheckReq>(asked.body).other_data_.callbackdata_);
  verdict.pic_result_cnt_ = 1;
  verdict.pic_result_list_[0].image_type_ = 105;
  return asked.reply(commands::kPictureReply, packed_record(verdict)).encode();
}

inline std::string text_verdicts(const WireMessage& asked) {
  sec_pb_proto::SdkUicBatchMultiTextReqV5 request;
  request.ParseFromString(asked.body);
  sec_pb_proto::SdkUicBatchMultiTextResponseV5 answer;
  answer.set_callback_data_(request.other_data_().callback_data_());
  auto* const result = answer.add_batch_result_();
  result->set_check_ret_(1);
  result->set_result_text_("good or ###");
  return asked.reply(commands::kMultiTextReply, answer.SerializeAsString()).encode();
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
    backend_.answer(commands::kChannelData, data_for_client);
    backend_.answer(commands::kSafeModeStatusRequest, safe_mode_status);
    backend_.answer(commands::kPictureRequest, picture_verdict);
    backend_.answer(commands::kMultiTextRequest, text_verdicts);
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
