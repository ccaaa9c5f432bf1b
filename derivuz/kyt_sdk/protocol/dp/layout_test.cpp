// The backend and players' clients write and read these records. So their bytes, and how many
// elements their arrays may have, must never change.
#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/testing/packed.h"
#include "derivuz/kyt_sdk/protocol/dp/dp_msg.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/game_session.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/logins.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/pc_dp_control.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/pc_dp_package.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/player_report.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/punish_order.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/safemode_user.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/sink_control.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/world_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/world_state.ksb.h"

namespace {

using ksb::BytesCase;
using ksb::expect_bytes;
using ksb::expect_sizes;
using ksb::fill_up;
using ksb::packed;
using ksb::SizeCase;

TEST(DpRecords, TakeTheBytesThatPeersExpect) {
  const SizeCase cases[] = {
      // players come and go
      {27, packed<AddUserReq>()},
      {282, packed<AddUserReq>([](auto& r) { fill_up(r.player_name_); })},
      {31, packed<AddUserReqV1>()},
      {13, packed<TickUserReq>()},
      {4, packed<KeepaliveReq>()},
      {45, packed<UserCsInfo>()},

      // data for clients, from clients, from the game
      {14, packed<SendToSdk>()},
      {65549, packed<SendToSdk>([](auto& r) { r.data_len_ = 65535; })},
      {20, packed<RecvDataFromSdkReq>()},
      {65555, packed<RecvDataFromSdkReq>([](auto& r) { r.data_len_ = 65535; })},
      {32773, packed<ReqForwardData>([](auto& r) { r.data_len_ = 32767; })},
      {2, packed<UinPkgList>()},
      {2 + 128 * 28, packed<UinPkgList>([](auto& r) { r.pkg_num_ = 128; })},

      // punishments
      {18 + 1024 + 2, packed<PunishClientReq>([](auto& r) { r.punish_info_len_ = 1024; })},
      {8, packed<PunishClientResult>()},
      {10, packed<PunishClientRsp>()},
      {264, packed<DpBanModeReq>([](auto& r) { r.count_ = 32; })},
      {808, packed<DpDropCmdlistReq>([](auto& r) { r.count_ = 100; })},
      {28, packed<PunishPkg>([](auto& r) { r.select_punish_body(5); })},
      {24, packed<PunishPkg>([](auto& r) { r.select_punish_body(3); })},  // names no member
      {42, packed<ForbidGameModeReq>([](auto& r) { r.count_ = 4; })},
      {12 + 32 + 4 + 3 * 4, packed<KickAndNotifyReq>([](auto& r) {
         r.user_name_len_ = 32;
         r.teammate_num_ = 3;
       })},
      {12, packed<MordelPunish>()},
      {12 + 1024, packed<WriteScreen>([](auto& r) { r.msg_len_ = 1024; })},
      {1, packed<PunishInfo>()},
      {256, packed<PunishInfo>([](auto& r) { r.info_len_ = 255; })},

      // sessions, safe mode and verifications
      {17 + 1024 + 2 + 1024, packed<GameSessionReq>([](auto& r) { r.session_len_ = 1024; })},
      {6, packed<CSSinkCtrlInstructionReq>()},
      {6 + 101, packed<CSSinkCtrlInstructionReq>([](auto& r) { r.select_ctrl_info(1); })},
      {6 + 6, packed<CSSinkCtrlInstructionReq>([](auto& r) { r.select_ctrl_info(2); })},
      {42, packed<RspSafemodeStatus>()},
      {58 + 65 + 10, packed<VerifyMethodReq>([](auto& r) { r.op_title_len_ = 65; })},
      {533, packed<CaptchaReq>([](auto& r) { r.busi_info_len_ = 512; })},
      {12, packed<CaptchaResult>()},
      {267, packed<CaptchaResult>([](auto& r) { r.msg_len_ = 255; })},
      {12, packed<SafemodeEnterRecord>()},
      {8, packed<SafemodeVerifyRecord>()},
      {10, packed<SafemodeMsgSendInfo>()},
      {14, packed<SafemodeSingleLogin>()},

      // reports and events
      {16, packed<ReportMsg>()},
      {75, packed<ReportMsg>([](auto& r) { r.select_body(912472250); })},
      {2056, packed<SecEventData>([](auto& r) { r.data_len_ = 2048; })},
      {12, packed<SecEventValue>()},
      {14, packed<SecLoginTime>()},
      {100, packed<SecVerifyResult>([](auto& r) { r.reserved_cnt_ = 20; })},
      {104, packed<SecSafemodeVerifyResult>([](auto& r) { r.reserved_cnt_ = 20; })},
      {10, packed<SecTransId>()},
      {15, packed<SecPassChange>()},
      {5, packed<SecAccountStat>()},
      {11, packed<SecTasStat>()},
      {11, packed<SecEventStat>()},

      // worlds
      {32786, packed<WorldChannelData>([](auto& r) { r.len_ = 32768; })},
      {32782, packed<WorldCmdData>([](auto& r) { r.len_ = 32768; })},
      {32784, packed<WorldEventData>([](auto& r) { r.len_ = 32768; })},
      {1034, packed<WorldVersionedData>([](auto& r) { r.data_len_ = 1024; })},
      {32771, packed<WorldData>([](auto& r) { r.data_len_ = 32767; })},
      {32775, packed<WorldSrcData>([](auto& r) { r.data_len_ = 32767; })},
      {32779, packed<WorldSrcDataOs>([](auto& r) { r.data_len_ = 32767; })},
      {32779, packed<WorldSrcCmdData>([](auto& r) { r.data_len_ = 32767; })},
      {12, packed<WorldSrcCmdLen>([](auto& r) { r.data_len_ = 65535; })},
      {65545, packed<WorldSrcBigData>([](auto& r) { r.data_len_ = 65535; })},
      {65538, packed<WorldSrcLargeData>([](auto& r) { r.data_len_ = 65530; })},
      {65532, packed<DataBlock>([](auto& r) { r.data_len_ = 65530; })},
      {2056, packed<WorldMsgData>([](auto& r) { r.data_len_ = 2048; })},
      {4, packed<WorldIdRecord>()},
      {2, packed<ShortWorldIdRecord>()},
      {3, packed<WorldResult>()},
      {3, packed<WorldStatusInfo>()},
      {12, packed<WorldChannelCmd>()},
      {10, packed<WorldFlagInfo>()},
      {5, packed<WorldFlagResult>()},
      {16, packed<WorldTimeRange>()},
      {10, packed<WorldPunishTime>()},
      {26, packed<SvrTransReserve>()},
      {14, packed<SvrTransInterval>()},
      {14 + 4 + 64, packed<SvrTransResult>([](auto& r) { fill_up(r.ret_msg_); })},
      {24, packed<VipCost>()},
      {8, packed<PlayerRankInfo>()},
      {12, packed<RecommendInfo>()},

      // logins, keys and heartbeats
      {14, packed<UserLoginInfo>()},
      {18, packed<UserLogoutInfo>()},
      {15, packed<UserLoginSvrInfo>()},
      {32, packed<UserLoginMacInfo>()},
      {22, packed<UserLoginPlatInfo>()},
      {6, packed<UserPtlockInfo>()},
      {273, packed<DibKeyInfo>([](auto& r) { r.pad_data_size_ = r.key_size_ = 128; })},
      {10, packed<ChannelKeyInfo>()},
      {138, packed<ChannelKeyInfo>([](auto& r) { r.key_size_ = 128; })},
      {3, packed<WorldDibId>()},
      {2, packed<ReportHeartbeatReq>()},
      {30, packed<HeartbeatCheckInfo>()},
      {267, packed<HeartbeatCounters>([](auto& r) { r.int_count_ = 64; })},
      {36, packed<SecsvrPkgTimes>()},
      {6, packed<WorldTimeStamp>()},
      {8, packed<AddTimeInfo>()},

      // a PC client's protection module
      {5, packed<PcDpPkg>([](auto& r) { r.select_body(7); })},  // names no member
      {15, packed<PcDpPkg>([](auto& r) { r.select_body(14); })},
      {20, packed<PcDpServerCode>()},
      {12, packed<PcDpRequestCode>()},
      {36, packed<PcDpInitDataPtc>()},
      {4100, packed<PcDpCmdList>([](auto& r) { r.up_cmd_count_ = 1024; })},
      {9, packed<PcDpCmdFragment>()},
      {4 + 32 * 24, packed<PcDpClientInitStatData>([](auto& r) { r.stat_point_count_ = 32; })},
      {6 + 128, packed<PcDpClientLogPtc>([](auto& r) { r.error_msg_len_ = 128; })},
      {12, packed<PcDpProtoPkg>([](auto& r) { r.select_body(308); })},    // names no member
      {8 + 10, packed<PcDpFramePkg>([](auto& r) { r.select_body(7); })},  // any selector does
      {10 + 51200, packed<PcDpFramePiece>([](auto& r) { r.pieceDataSize = 51200; })},
      {9 + 255, packed<PcDpPadData>([](auto& r) { r.pad_len_ = 255; })},
  };
  expect_sizes(ksb::kOk, cases);
}

// A record with such a count is packed up to the array. The size is that of the fields before it.
TEST(DpRecords, StopAtACountAboveItsBound) {
  const SizeCase cases[] = {
      {6, packed<ReqForwardData>([](auto& r) { r.data_len_ = 32768; })},
      {2, packed<UinPkgList>([](auto& r) { r.pkg_num_ = 129; })},
      {18, packed<PunishClientReq>([](auto& r) { r.punish_info_len_ = 1025; })},
      {8, packed<DpBanModeReq>([](auto& r) { r.count_ = 33; })},
      {8, packed<DpDropCmdlistReq>([](auto& r) { r.count_ = 101; })},
      {22, packed<PunishHead>([](auto& r) { r.reason_len_ = 1025; })},
      {2, packed<ForbidGameModeReq>([](auto& r) { r.count_ = 5; })},
      {12, packed<KickAndNotifyReq>([](auto& r) { r.user_name_len_ = 33; })},
      {16, packed<KickAndNotifyReq>([](auto& r) { r.teammate_num_ = 4; })},
      {10, packed<WriteScreen>([](auto& r) { r.nick_name_len_ = 33; })},
      {12, packed<WriteScreen>([](auto& r) { r.msg_len_ = 1025; })},
      {17, packed<GameSessionReq>([](auto& r) { r.session_len_ = 1025; })},
      {58, packed<VerifyMethodReq>([](auto& r) { r.op_title_len_ = 66; })},
      {49, packed<VerifyMethodRsp>([](auto& r) { r.option_count_ = 5; })},
      {59, packed<VerifyMethodRsp>([](auto& r) {
         r.option_count_ = 1;
         r.verify_options_[0].url_len_ = 2049;
       })},
      {21, packed<CaptchaReq>([](auto& r) { r.busi_info_len_ = 513; })},
      {8, packed<SecEventData>([](auto& r) { r.data_len_ = 2049; })},
      {20, packed<SecVerifyResult>([](auto& r) { r.reserved_cnt_ = 21; })},
      {97, packed<ReqRecvTradeData>([](auto& r) { r.buf_len_ = 2049; })},
      {18, packed<WorldChannelData>([](auto& r) { r.len_ = 32769; })},
      {10, packed<WorldVersionedData2>([](auto& r) { r.data_len_ = 1025; })},
      {8, packed<WorldSrcDataOs>([](auto& r) { r.data_len_ = 32768; })},
      {10, packed<WorldSrcBigData>([](auto& r) { r.data_len_ = 65536; })},
      {2, packed<DataBlock>([](auto& r) { r.data_len_ = 65531; })},
      {8, packed<WorldMsgData>([](auto& r) { r.data_len_ = 2049; })},
      {6, packed<NickNameMsg>([](auto& r) { r.nick_name_len_ = 33; })},
      {13 + 128, packed<DibKeyInfo>([](auto& r) {
         r.pad_data_size_ = 128;
         r.key_size_ = 129;
       })},
      {11, packed<HeartbeatCounters>([](auto& r) { r.int_count_ = 65; })},
      {4, packed<PcDpCmdList>([](auto& r) { r.up_cmd_count_ = 1025; })},
      {6, packed<PcDpClientLogPtc>([](auto& r) { r.error_msg_len_ = 129; })},
      {4, packed<PcDpClientInitStatData>([](auto& r) { r.stat_point_count_ = 33; })},
      {10, packed<PcDpFramePiece>([](auto& r) { r.pieceDataSize = 51201; })},
  };
  expect_sizes(ksb::kCountTooLarge, cases);
}

TEST(DpRecords, PackByteForByte) {
  const BytesCase cases[] = {
      {"00 01 00 02 00 00 00 03", packed<DelUserReq>([](auto& r) {
         r.channel_id_ = 1;
         r.room_id_ = 2;
         r.time_stamp_ = 3;
       })},
      {"00 01 00 02 00 00 00 03 00 00 00 03 61 62 00 04 00 00 00 00 00 00 00 00",
       packed<SafemodeVerifyUrlReq>([](auto& r) {
         r.channel_id_ = 1;
         r.room_id_ = 2;
         r.uin_ = 3;
         strcpy(r.trace_id_, "ab");
         r.scene_ = 4;
       })},
      {"00 01 00 14 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00",
       packed<DpMsg>([](auto& r) { r.head_.version_ = 7; })},
      {"00 00 00 00 00 00 00 03 aa bb cc 00 00 00 09", packed<WorldSrcDataOs>([](auto& r) {
         r.data_len_ = 3;
         memcpy(r.data_, "\xaa\xbb\xcc", 3);
         r.client_os_bit_ = 9;  // packed behind the data
       })},
      {"ff ff ff ff 01", packed<DPInterDataHead>([](auto& r) {
         r.packet_size_ = r.protocol_type_ = 65535;
         r.data_type_ = 1;
       })},
      {"00 00 00 00 00 00 00 00 01 36 00 0d 00 00 00 00 00 00 00 00 00 00 00 00 00",
       packed<PcDpProtoPkg>([](auto& r) {
         r.select_body(310);
         r.head.body_len_ = 99;  // ignored: packing writes the length of the body
       })},
  };
  expect_bytes(cases);
}

TEST(DpRecords, LeaveOutWhatAnOlderPeerDoesNotKnow) {
  const SizeCase cases[] = {
      {24, packed<PunishPkg>([](auto&) {}, 3)},
      {22, packed<PunishPkg>([](auto&) {}, 2)},
  };
  expect_sizes(ksb::kOk, cases);

  const auto wrong_version = [](SafemodeUserRecord& r) { r.verison_ = 7; };
  const std::string now = packed<SafemodeUserRecord>(wrong_version).bytes;
  const std::string before = packed<SafemodeUserRecord>(wrong_version, 1).bytes;
  EXPECT_EQ(now.size(), before.size() + 68);
  EXPECT_EQ(now.substr(0, 4), std::string("\0\0\0\2", 4));  // the current version, not verison_
  EXPECT_EQ(before.substr(0, 4), std::string("\0\0\0\1", 4));
}

}  // namespace
