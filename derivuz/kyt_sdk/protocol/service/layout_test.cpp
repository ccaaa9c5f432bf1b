// The backend's services write and read these records. So their bytes, and how many elements their
// arrays may have, must never change.
#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/testing/packed.h"
#include "derivuz/kyt_sdk/protocol/service/business_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/channel_info.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/event_log.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/game_messages.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/online_state.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/player_query.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/qos_log.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/security_reports.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/server_info.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/sink.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/text_judge.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/user_input_check.ksb.h"

namespace {

using ksb::BytesCase;
using ksb::expect_bytes;
using ksb::expect_sizes;
using ksb::fill_up;
using ksb::packed;
using ksb::SizeCase;

TEST(ServiceRecords, TakeTheBytesThatPeersExpect) {
  const SizeCase cases[] = {
      // the data sink
      {44, packed<SinkPkg>([](auto& r) { r.head_.cmd_ = 57040009; })},  // names no member
      {4, packed<SinkBatchRsp>()},
      {28, packed<SinkBatchRsp>([](auto& r) { r.batch_result_cnt_ = 1; })},
      {118, packed<CSSinkReq>()},
      {65686, packed<CSSinkReq>([](auto& r) {
         r.sink_head_.session_id_len_ = 32;
         r.sink_data_.data_len_ = 65536;
       })},
      {120, packed<GSSinkReq>()},
      {122, packed<GSSinkReq>([](auto& r) { r.sink_head_type_ = 2; })},
      {116, packed<GSSinkReq>([](auto& r) { r.sink_head_type_ = 3; })},
      {104, packed<GSSinkBatchReq>()},
      {104, packed<CSSinkBatchReq>()},
      {44, packed<DataToClientAck>([](auto& r) { strcpy(r.err_msg_, "success"); })},
      {66, packed<DataToClientAck>(
               [](auto& r) { strcpy(r.err_msg_, "call send_data_to_client fail"); })},

      // channels, sessions and worlds
      {99, packed<CSChannelInfo>()},
      {85, packed<GSChannelInfo>()},
      {184, packed<ChannelInfoPair>()},
      {17, packed<ChannelInfoPairReq>()},
      {4, packed<GSChannelInfoReq>()},
      {129, packed<DownstreamEncryptInfo>()},
      {4, packed<CSChannelInfoReqList>()},
      {4 + 100 * 57, packed<CSChannelInfoReqList>([](auto& r) { r.size_ = 100; })},
      {614, packed<CSDetailInfoList>([](auto& r) { r.cs_info_cnt_ = 10; })},
      {20, packed<CSDetailInfoReq>()},
      {25, packed<OnlineSessionInfo>()},
      {37, packed<OnlineSessionInfoReq>()},
      {11, packed<CloudGameWorldInfo>()},
      {24, packed<CloudGameWorldInfoReq>()},
      {17, packed<OnlineWorldInfo>()},
      {24, packed<OnlineWorldInfoReq>()},
      {72, packed<TimestampTypeInfo>()},
      {6, packed<TypeDescInfo>()},
      {133, packed<TypeDescInfo>([](auto& r) { fill_up(r.desc_); })},

      // the server interface
      {1028, packed<ServerInfRoleName>([](auto& r) { fill_up(r.role_name_); })},
      {1032, packed<ServerInfTicket>([](auto& r) { fill_up(r.ticket_); })},
      {6013, packed<ServerInfClientEnv>([](auto& r) {
         fill_up(r.library_path_);
         fill_up(r.token_);
         fill_up(r.sdk_version_);
         fill_up(r.sdk_language_);
         fill_up(r.os_type_);
         fill_up(r.pname_);
         fill_up(r.run_dir_);
         fill_up(r.ipv6_);
         fill_up(r.reserved_json_);
       })},
      {32775, packed<ServerInfSendPacket>([](auto& r) { r.data_len_ = 32767; })},
      {100, packed<ServerInfReserved>()},

      // reports and data
      {10248, packed<SdkToBusiData>([](auto& r) { r.data_len_ = 10240; })},
      {32775, packed<LargeDataA>([](auto& r) { r.data_len_ = 32767; })},
      {17, packed<MonitorCmdReport>()},
      {21 + 32768, packed<MonitorCmdDataReport>([](auto& r) { r.data_len_ = 32768; })},
      {7, packed<StatusReport>()},
      {42, packed<WlaxLogRecord>()},
      {64617, packed<WlaxLogRecord>([](auto& r) {
         fill_up(r.log_name_);
         fill_up(r.log_buf_);
       })},

      // checks of texts
      {26 + 61440, packed<UicPbPkg>([](auto& r) { r.pb_buf_len_ = 61440; })},
      {26, packed<UserInputCheckPkg>([](auto& r) { r.head_.cmd_ = 2; })},
      {10, packed<UserInputCheckPkg>([](auto& r) { r.head_.cmd_ = 3; })},

      // questions about players; an account without a name takes 40 bytes
      {40 + 276, packed<GameQueryReq>()},
      {4 + 40 + 14 + 1024, packed<GameQueryRsp>([](auto& r) { r.query_info_len_ = 1024; })},
      {17, packed<AppCmdReq>()},
      {144, packed<AppCmdReq>([](auto& r) { fill_up(r.body_.extra_data_); })},
      {272, packed<AppCmdRsp>([](auto& r) { r.body_.data_len_ = 300; })},
      {8, packed<WorldCheckTimeMsg>()},
      {8, packed<UinGameIdMsg>()},
      {20, packed<UserStatModifyMsg>()},
      {10, packed<WorldDataMsgB>()},
      {36, packed<CaseReportMsg>()},
      {8, packed<ResultTextMsg>()},

      // QoS logs: commands 17900328 to 17901327 have a body
      {20, packed<QosLogPkg>([](auto& r) { r.head_.cmd_ = 17900327; })},
      {20, packed<QosLogPkg>([](auto& r) { r.head_.cmd_ = 17901328; })},
      {1869, packed<QosLogPkg>([](auto& r) {
         QosLogUpBody& body = r.select_body(17901327).qos_log_up_.body_;
         fill_up(body.log_comment_);
         body.char_count_ = 4;
         for (auto& text : body.char_array_) fill_up(text);
         body.int_count_ = 64;
       })},
  };
  expect_sizes(ksb::kOk, cases);
}

// A record with such a count is packed up to the array. The size is that of the fields before it.
TEST(ServiceRecords, StopAtACountAboveItsBound) {
  const SizeCase cases[] = {
      {4, packed<SinkBatchRsp>([](auto& r) { r.batch_result_cnt_ = 2; })},
      {10, packed<CSSinkHead>([](auto& r) { r.session_id_len_ = 33; })},
      {8, packed<SinkData>([](auto& r) { r.data_len_ = 65537; })},
      {8, packed<BatchSinkData>([](auto& r) { r.data_len_ = 1025; })},
      {4, packed<GSSinkBatchReq>([](auto& r) { r.batch_data_size_ = 51; })},
      {4, packed<CSSinkBatchReq>([](auto& r) { r.batch_data_size_ = 51; })},
      {2, packed<CSSinkCtrlInstructionReq>([](auto& r) { r.session_id_len_ = 33; })},
      {4, packed<CSChannelInfoRspList>([](auto& r) { r.size_ = 101; })},
      {4, packed<GSChannelInfoReqList>([](auto& r) { r.size_ = 101; })},
      {4, packed<CSDetailInfoList>([](auto& r) { r.cs_info_cnt_ = 11; })},
      {4, packed<OnlineWorldInfoList>([](auto& r) { r.online_world_cnt_ = 101; })},
      {8, packed<SCReportServerInfInfo>([](auto& r) { r.data_len_ = 32768; })},
      {8, packed<ServerInfSendPacket>([](auto& r) { r.data_len_ = 32768; })},
      {8, packed<SdkToBusiData>([](auto& r) { r.data_len_ = 10241; })},
      {8, packed<LargeDataB>([](auto& r) { r.data_len_ = 32768; })},
      {21, packed<MonitorCmdDataReport>([](auto& r) { r.data_len_ = 32769; })},
      {2, packed<FramePkgBatch>([](auto& r) { r.pkg_num_ = 129; })},
      {16, packed<FramePkgBatch>([](auto& r) {
         r.pkg_num_ = 1;
         r.pkgs_[0].frame_buf_len_ = 1025;
       })},
      {4, packed<UicBusiData>([](auto& r) { r.video_cnt_ = 13; })},
      {8, packed<UicBusiData>([](auto& r) { r.pic_cnt_ = 13; })},
      {12, packed<UicBusiData>([](auto& r) { r.text_cnt_ = 13; })},
      {26, packed<UicTextResult>([](auto& r) { r.dirty_cnt_ = 21; })},
      {26, packed<UicPbPkg>([](auto& r) { r.pb_buf_len_ = 61441; })},
      {10, packed<UicTextJudgeReq>([](auto& r) { r.text_len_ = 4097; })},
      {11, packed<UicTextJudgeReq>([](auto& r) { r.have_extra_data_ = 2; })},
      {12, packed<UicTextJudgeResult>([](auto& r) { r.cb_data_len_ = 1025; })},
      {17, packed<ReqUserInputCheck>([](auto& r) { r.user_game_data_len_ = 129; })},
      {58, packed<GameQueryRsp>([](auto& r) { r.query_info_len_ = 1025; })},
      {10, packed<WorldDataMsgA>([](auto& r) { r.data_len_ = 1025; })},
      {36, packed<CaseReportMsg>([](auto& r) { r.buffer_len_ = 257; })},
      {8, packed<ResultTextMsg>([](auto& r) { r.ret_msg_len_ = 65; })},
      {17, packed<QosLogUpBody>([](auto& r) { r.char_count_ = 5; })},
      {21, packed<QosLogUpBody>([](auto& r) { r.int_count_ = 65; })},
  };
  expect_sizes(ksb::kCountTooLarge, cases);
}

TEST(ServiceRecords, PackByteForByte) {
  const BytesCase cases[] = {
      {"00 00 00 01 00 00 00 34 00 00 00 00 00 00 00 00 03 66 5c 83 01 00 78 00 "
       "00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 "
       "00 00 00 00 00 00 00 00",
       packed<SinkPkg>([](auto& r) { r.select_body(57040003); })},
      {"01 00 01 02 03 04 05 06 07 08 09 0a 0b 0c 0d 0e 0f", packed<CSChannelInfoReq>([](auto& r) {
         r.with_session_ = 1;
         for (uint8_t i = 0; i < 16; ++i) r.cs_session_[i] = i;
       })},
      {"00 00 00 04 61 62 63 00",
       packed<ServerInfRoleName>([](auto& r) { strcpy(r.role_name_, "abc"); })},
      {"00 00 00 00 00 00 03 e9 00 00 00 07 00 00 00 01 00", packed<AppCmdReq>([](auto& r) {
         r.head_.cmd_ = 1001;
         r.head_.seq_id_ = 7;
       })},
      {"12 34 56", packed<WorldResultMsg>([](auto& r) {
         r.world_id_ = 0x1234;
         r.result_ = 0x56;
       })},
      {"ff ff ff ff", packed<CmdRecord>([](auto& r) { r.cmd = -1; })},
      // Packing writes the current version, whatever version_ holds.
      {"00 00 00 00 00 01 00 00 00 00 00 00",
       packed<UicTextJudgeResult>([](auto& r) { r.version_ = 7; })},
  };
  expect_bytes(cases);
}

TEST(ServiceRecords, LeaveOutWhatAnOlderPeerDoesNotKnow) {
  const SizeCase cases[] = {
      {18, packed<LaTipsReport>([](auto&) {}, 2)},
      {14, packed<LaTipsReport>([](auto&) {}, 1)},
      {27, packed<UserInputCheckPkg>([](auto& r) { r.select_body(1); }, 2)},
      {26, packed<UserInputCheckPkg>([](auto& r) { r.select_body(1); }, 1)},
  };
  expect_sizes(ksb::kOk, cases);

  const std::string now = packed<UserDataResultMsg>().bytes;
  const std::string before = packed<UserDataResultMsg>([](auto&) {}, 1).bytes;
  EXPECT_EQ(now.size(), before.size() + 68);
  EXPECT_EQ(now.substr(5, 4), std::string("\0\0\0\2", 4));  // the version in data_
  EXPECT_EQ(before.substr(5, 4), std::string("\0\0\0\1", 4));
}

}  // namespace
