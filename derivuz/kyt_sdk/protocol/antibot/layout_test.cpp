// Protection modules of all versions write and read these records. So their bytes, and how many
// elements their arrays may have, must never change.
#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/testing/packed.h"
#include "derivuz/kyt_sdk/protocol/antibot/antibot_package.ksb.h"
#include "derivuz/kyt_sdk/protocol/antibot/pc_channel.ksb.h"

namespace {

using ksb::BytesCase;
using ksb::expect_bytes;
using ksb::expect_sizes;
using ksb::packed;
using ksb::SizeCase;

TEST(AntibotRecords, TakeTheBytesThatPeersExpect) {
  const SizeCase cases[] = {
      // the package
      {6, packed<AntibotPkg>([](auto& r) { r.head_.cmd_id_ = 9; })},  // names no member
      {45, packed<AntibotPkg>([](auto& r) { r.select_body(70); })},
      {22, packed<AntibotPkg>([](auto& r) { r.select_body(120); })},
      {34, packed<AntibotPkg>([](auto& r) { r.select_body(121); })},

      // the client
      {112, packed<AntibotCSInitInfo>()},
      {95, packed<AntibotCSInitInfoBasic>()},
      {171, packed<AntibotCSCliNetInfo>([](auto& r) { r.file_num_ = 10; })},
      {32, packed<AntibotCSReportClientGuid>()},
      {9, packed<AntibotCSP2pStatInfo>()},
      {268, packed<AntibotCSAntiTime>([](auto& r) { r.pad_len_ = 255; })},
      {16642, packed<AntibotCSYqInfo>([](auto& r) { r.yq_info_msg_size_ = 64; })},
      {39, packed<AntibotCSReportError>()},

      // the channel; a resend request is wider for PC clients
      {6, packed<AntibotCSResendData>()},
      {3, packed<AntibotSCResendData>()},
      {5, packed<SCResendData>()},
      {622, packed<CSInitInfo>([](auto& r) {
         r.rp_data_info_size_ = 255;
         r.len_ = 255;
       })},
      {2, packed<CSSchemeData>()},
      {32729, packed<SCSchemeData>([](auto& r) { r.data_len_ = 32727; })},
      {28, packed<CSDelayCheck>()},
      {16, packed<SCDelayCheck>()},
      {8, packed<SCDelayNotify>()},
      {8, packed<SCAccountReq>()},
      {8, packed<CSAccountRsp>()},
      {8, packed<AntibotSCChannelServerId>()},
      {4, packed<AntibotCSCschannelResult>()},

      // encryption
      {201, packed<AntibotSCDeCmdIdList>([](auto& r) { r.cmd_count_ = 100; })},
      {4, packed<AntibotSCDeDibData>()},
      {10, packed<AntibotSCDeKey>()},
      {5, packed<AntibotSCTestPkg>()},
      {6, packed<AntibotSCEncrypt>()},
      {66, packed<AntibotDibKey>([](auto& r) { r.key_size_ = 64; })},

      // checks and settings
      {25, packed<AntibotSCSendAntibot>()},
      {17, packed<AntibotSCReqCliResendData>()},
      {90, packed<AntibotCSVerifyResult>()},
      {600, packed<AntibotCSVerifyResult>([](auto& r) {
         r.err_msg_size_ = 255;
         r.send_data_len_ = 255;
       })},
      {16, packed<AntibotSCStopLCheck>()},
      {3, packed<AntibotCSLocalCheck>()},
      {3, packed<AntibotCSIatCheck>()},
      {18, packed<AntibotSCCSCfgData>()},
      {2, packed<AntibotCSCSCheck>()},
      {21, packed<AntibotSCTvCheck>()},
      {18, packed<AntibotCSTvInfo>()},
      {290, packed<AntibotCSTvInfo>([](auto& r) {
         r.thread_num_ = 20;
         r.pad_size_ = 32;
       })},
      {258, packed<AntibotCSNumInfo>([](auto& r) { r.num_info_size_ = 256; })},
      {14, packed<AntibotNumInfoContent>()},
      {2, packed<AntibotSCCfgData>()},
      {4, packed<AntibotSCAntiCfgInfo>()},
      {37, packed<AntibotSCLocalStatCtrl>()},
      {133, packed<AntibotSCRestrictUin>([](auto& r) { r.pad_data_size_ = 128; })},

      // code and scans
      {65539, packed<AntibotSCPkgCode>([](auto& r) { r.rpcode_data_size_ = 65535; })},
      {6, packed<AntibotSCPkgCodeNew>()},
      {65, packed<AntibotSCPkgCodeKey>([](auto& r) { r.key_info_len_ = 64; })},
      {25, packed<AntibotCSRpPkgResult>()},
      {3, packed<AntibotSCRpfmcScanCmd>()},
      {6, packed<AntibotCSRpFmcScanResult>()},
      {32858, packed<AntibotSCLaPkgCmd>([](auto& r) {
         r.la_cmd_size_ = 32727;
         r.pad_data_size_ = 128;
       })},
      {32993, packed<AntibotCSLaPkgResult>([](auto& r) {
         r.la_result_len_ = 32727;
         r.pad_len_ = 255;
       })},
      {4, packed<AntibotSCFmsCmd>()},
      {3, packed<AntibotCSFmcResult>()},
      {2, packed<AntibotSCSusmodQuest>()},
      {3, packed<AntibotCSSusModInfo>()},
      {3, packed<AntibotCSSysMem>()},
      {512, packed<AntibotCSSysMemLog>([](auto& r) {
         r.system_log_size_ = 255;
         r.pad_len_ = 255;
       })},

      // the scan engine
      {11, packed<AntibotSCQdCfgData>()},
      {22, packed<AntibotSCQdCmdData>()},
      {70, packed<AntibotCSQdInitData>()},
      {5814, packed<AntibotCSQdScanResult>([](auto& r) { r.virus_cnt_ = 10; })},
      {7, packed<AntibotCSMordelReport>()},
      {7, packed<AntibotCSMordelReport>([](auto& r) { r.type_ = 1; })},
      {3, packed<AntibotCSMordelReport>([](auto& r) { r.type_ = 2; })},
      {520, packed<AntibotTrojanItem>()},
      {19, packed<AntibotMemItem>()},
      {23, packed<AntibotMemItem>([](auto& r) { r.id_ = 1; })},
      {18, packed<AntibotMemItem>([](auto& r) { r.id_ = 2; })},

      // scheme data
      {4, packed<AntibotCSSchemeData>([](auto& r) { r.sub_protocol_id_ = 7000; })},
      {6, packed<AntibotCSSchemeData>([](auto& r) { r.select_data(18); })},
      {32729, packed<AntibotSeData>([](auto& r) { r.send_data_len_ = 32727; })},
      {6, packed<AntibotSeErrorInfo>()},
      {22, packed<AntibotShellModuleVerify>()},
      {29, packed<AntibotMordelScanResult>()},
      {14, packed<AntibotYqErrorInfo>()},
      {4, packed<AntibotYqCustomString>()},
      {280, packed<AntibotYqBinLogReport>([](auto& r) { r.int_count_ = 64; })},
      {34, packed<AntibotClientGuidInfo>()},
      {14, packed<AntibotYqKrReportInfo>()},
      {24, packed<AntibotAbMacInfo>()},
      {10, packed<AntibotAbSignInfo>()},
      {42, packed<AntibotRpThreadExp>()},
      {18 + 40, packed<AntibotRpRpcodeHash>([](auto& r) { r.hash_count_ = 10; })},
      {7, packed<AntibotRpStackCheckInfo>()},
      {676, packed<AntibotModuleInfo>([](auto& r) {
         r.fun_hash_count_ = 100;
         r.name_len_ = 256;
       })},
      {14, packed<AntibotQhdrReportCallInfo>()},  // the default is one call
      {10, packed<AntibotQhdrReportHashInfo>()},
      {4, packed<AntibotSCSchemeData>()},
      {14, packed<AntibotQevJudgeResult>()},
      {1026, packed<AntibotKickShell>([](auto& r) { r.data_len_ = 1024; })},
      {32748, packed<AntibotVnqData>([](auto& r) { r.mordel_data_item_.vnq_data_len_ = 32727; })},
  };
  expect_sizes(ksb::kOk, cases);
}

// A record with such a count is packed up to the array. The size is that of the fields before it.
TEST(AntibotRecords, StopAtACountAboveItsBound) {
  const SizeCase cases[] = {
      {1, packed<AntibotCSCliNetInfo>([](auto& r) { r.file_num_ = 11; })},
      {2, packed<AntibotCSClientInfo>([](auto& r) { r.client_info_msg_size_ = 32728; })},
      {2, packed<AntibotCSExtInfo>([](auto& r) { r.ext_info_len_ = 32728; })},
      {2, packed<AntibotCSYqInfo>([](auto& r) { r.yq_info_msg_size_ = 65; })},
      {2, packed<CSSchemeData>([](auto& r) { r.data_len_ = 32728; })},
      {1, packed<AntibotSCDeCmdIdList>([](auto& r) { r.cmd_count_ = 101; })},
      {1, packed<AntibotSCDeKey>([](auto& r) { r.pad_data_size_ = 129; })},
      {6, packed<AntibotCSDeLog>([](auto& r) { r.pad_size_ = 129; })},
      {6, packed<AntibotCSEncrypt>([](auto& r) { r.pkg_len_ = 32728; })},
      {2, packed<AntibotDibKey>([](auto& r) { r.key_size_ = 65; })},
      {2, packed<AntibotCSCaptchaReq>([](auto& r) { r.send_data_len_ = 32728; })},
      {17, packed<AntibotCSTvInfo>([](auto& r) { r.thread_num_ = 21; })},
      {258, packed<AntibotCSTvInfo>([](auto& r) {
         r.thread_num_ = 20;
         r.pad_size_ = 33;
       })},
      {2, packed<AntibotCSNumInfo>([](auto& r) { r.num_info_size_ = 257; })},
      {14, packed<AntibotNumInfoContent>([](auto& r) { r.content_info_size_ = 257; })},
      {5, packed<AntibotSCRestrictUin>([](auto& r) { r.pad_data_size_ = 129; })},
      {6, packed<AntibotSCPkgCodeNew>([](auto& r) { r.rpcode_data_size_ = 262145; })},
      {1, packed<AntibotSCPkgCodeKey>([](auto& r) { r.key_info_len_ = 65; })},
      {1, packed<AntibotCSRpPkgResult>([](auto& r) { r.key_info_len_ = 65; })},
      // A hash stands between this count and its array, so it is packed as well.
      {13, packed<AntibotCSRpPkgResult>([](auto& r) { r.rpcode_result_data_size_ = 32728; })},
      {32730, packed<AntibotSCLaPkgCmd>([](auto& r) {
         r.la_cmd_size_ = 32727;
         r.pad_data_size_ = 129;
       })},
      {14, packed<AntibotCSQdScanResult>([](auto& r) { r.virus_cnt_ = 11; })},
      {4, packed<AntibotTrojanList>([](auto& r) { r.trojan_count_ = 33; })},
      {2, packed<AntibotFileHash>([](auto& r) { r.count_ = 11; })},
      {2, packed<AntibotMemInfo>([](auto& r) { r.count_ = 11; })},
      {19, packed<AntibotMemItem>([](auto& r) { r.len_ = 101; })},
      {2, packed<AntibotSeData>([](auto& r) { r.send_data_len_ = 32728; })},
      {10, packed<AntibotAbSignInfo>([](auto& r) { r.sig_size_ = 10241; })},
      {7, packed<AntibotRpStackCheckInfo>([](auto& r) { r.module_count_ = 11; })},
      {20, packed<AntibotModuleInfo>([](auto& r) { r.fun_hash_count_ = 101; })},
      {20 + 4, packed<AntibotModuleInfo>([](auto& r) {
         r.fun_hash_count_ = 1;
         r.name_len_ = 257;
       })},
      {19, packed<AntibotYqBinLogReport>([](auto& r) { r.int_count_ = 65; })},
      {5, packed<AntibotRpRpcodeHash>([](auto& r) { r.hash_count_ = 11; })},
      {6, packed<AntibotQhdrReportCallInfo>([](auto& r) { r.func_call_info_size_ = 21; })},
      {2, packed<AntibotKickShell>([](auto& r) { r.data_len_ = 1025; })},
      {2, packed<AntibotSeScanDataItem>([](auto& r) { r.cmd_size_ = 129; })},
      {21, packed<AntibotVnqData>([](auto& r) { r.mordel_data_item_.vnq_data_len_ = 32728; })},
  };
  expect_sizes(ksb::kCountTooLarge, cases);
}

TEST(AntibotRecords, PackByteForByte) {
  const BytesCase cases[] = {
      {"00 7a 00 00 00 00 00 00 00 00 00 00 00 01", packed<AntibotPkg>([](auto& r) {
         r.select_body(122).sc_channel_delay_notify_.client_delay_time_ = 1;
       })},
      {"12 34 05", packed<AntibotSCResendData>([](auto& r) {
         r.data_proto_id_ = 0x1234;
         r.data_type_ = 5;
       })},
      {"00 05 00 00 00 01 00", packed<AntibotYqApcReportInfo>([](auto& r) { r.data_len_ = 5; })},
      {"00 00 00 01 00 00 00 02", packed<AntibotFuncCallInfos>([](auto& r) {
         r.call_addr_ = 1;
         r.ret_addr_ = 2;
       })},

      // Packing writes the length of the record that follows, whatever data_len_ holds.
      {"00 01 00", packed<AntibotVnqDiffUseNotice>([](auto& r) { r.data_len_ = 500; })},
      {"00 01 00", packed<AntibotMordelDataReq>()},
      {"00 10 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00", packed<AntibotMordelDataAck>()},
      {"00 07 00 05 00 00 00 00 00",
       packed<AntibotSeScanData>([](auto& r) { r.se_scan_data_item_.cmd_size_ = 5; })},
      {"00 20 00 02 "
       "00 03 61 62 63 00 00 00 00 00 00 00 00 00 "
       "00 05 61 62 63 64 65 00 00 00 00 00 00 00 00 00",
       packed<AntibotSCFileHash>([](auto& r) {
         for (const std::string file : {"abc", "abcde"}) {
           AntibotFileName& name = r.file_hash_.file_hash_item_[r.file_hash_.count_++].file_name_;
           name.name_len_ = file.size();
           file.copy(reinterpret_cast<char*>(name.module_name_), file.size());
         }
       })},
  };
  expect_bytes(cases);
}

// The bytes of system_log_ are declared as signed, those of pad_data_ as unsigned.
TEST(AntibotRecords, PrintTheirBytesSignedOrNot) {
  AntibotCSSysMemLog log;
  log.construct();
  log.system_log_size_ = log.pad_len_ = 2;
  memcpy(log.system_log_, "\x7f\x80", 2);
  memcpy(log.pad_data_, "\x7f\x80", 2);
  char text[256];
  EXPECT_STREQ(log.to_string(text, sizeof text),
               "[system_log_size_]: 0x02\n[system_log_][0 : 1]: 0x7f 0xffffff80\n"
               "[pad_len_]: 0x02\n[pad_data_][0 : 1]: 0x7f 0x80\n");
}

}  // namespace
