// Protection modules of all versions write and read these records. So their bytes, and how many
// elements their arrays may have, must never change.
#include <gtest/gtest.h>

#include <cstring>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/testing/packed.h"
#include "derivuz/kyt_sdk/protocol/check/call_stacks.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/commands.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/driver_view.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/files.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/fmc.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/fmc2.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/hooks.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/input.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/memory.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/module_files.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/module_integrity.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/modules.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/processes.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/rpcp.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/speed.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/system.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/threads.ksb.h"
#include "derivuz/kyt_sdk/protocol/check/windows.ksb.h"

namespace {

using ksb::BytesCase;
using ksb::expect_bytes;
using ksb::expect_sizes;
using ksb::packed;
using ksb::SizeCase;

TEST(CheckRecords, TakeTheBytesThatPeersExpect) {
  const SizeCase cases[] = {
      // modules, drivers, processes
      {2, packed<CSTotalModule>([](auto& r) { r.total_num_ = 40; })},
      {8, packed<CSFileTime>()},
      {23, packed<CSModuleItem>()},
      {26, packed<CSProcessItem>()},
      {33, packed<CSDriverNameHash>([](auto& r) { r.num_ = 2; })},
      {13, packed<CSProcessIconHash>([](auto& r) { r.num_ = 1; })},
      {2, packed<CSDriverInfoByDriver>([](auto& r) { r.info_type_ = 2; })},
      {3, packed<CSModuleInfoByDriver>([](auto& r) { r.info_type_ = 1; })},
      {16, packed<CSDriverHashInfo>()},
      {12, packed<CSProcessHashInfo>()},
      {10, packed<CSModuleNamePath>()},
      {6, packed<CSProcessNamePath>()},
      {49, packed<CSModuleFileInfo>()},
      {99, packed<CSModuleFileInfo>([](auto& r) { r.version_info_type_ = 50; })},
      {44, packed<CSFileBasicInfo>()},
      {25, packed<CSDebugDirectoryPdbItem>()},
      {3, packed<CSProcessUserCmdItem>()},
      {12, packed<SCModuleFilterCheck>()},
      {3, packed<SCModuleHashCheck>()},

      // threads and call stacks
      {11, packed<CSThreadApcTimerItem>()},
      {10, packed<CSThreadInfoItem>()},
      {155, packed<CSThreadExceptionCheck>([](auto& r) { r.num_ = 2; })},
      {45, packed<CSVehItem>([](auto& r) { r.mod_name_len_ = 12; })},
      {39, packed<CSThreadRpcodeSendTimes>([](auto& r) {
         r.hooked_max_count_ = 1;
         r.snd_rpcs_comm_pkg_max_count_ = 2;
         r.snd_la_pkg_max_count_ = 3;
       })},
      {59, packed<CSMultiStackItem>([](auto& r) { r.check_count_ = 10; })},
      {7, packed<CSSingleStackItem>()},
      {34, packed<CSSingleStackItem>([](auto& r) { r.info_type_ = 1; })},
      {10, packed<CSSingleStackItem>([](auto& r) { r.info_type_ = 2; })},
      {6, packed<CSSingleStackItem>([](auto& r) { r.info_type_ = 3; })},
      {14, packed<CSDynamicCallStackItem>([](auto& r) { r.level_ = 3; })},

      // hooks
      {3, packed<CSHookApiItem>()},
      {6, packed<CSHookApiItem>([](auto& r) { r.info_type_ = 1; })},
      {2, packed<CSHookApiItem>([](auto& r) { r.info_type_ = 2; })},
      {101, packed<CSDeleteDynamicHookResult>([](auto& r) { r.item_num_ = 50; })},
      {6, packed<CSDynamicHookResult>()},
      {9, packed<CSDebuggerInfo>()},
      {80, packed<CSHolmireInterfaceCheck>()},
      {5, packed<SCHookApiItem>([](auto& r) { r.hook_code_len_ = 16; })},
      {2, packed<SCHookUploadType>()},

      // the FMC checks
      {1, packed<CSFmcCheck>([](auto& r) { r.section_id_ = 253; })},
      {3, packed<CSFmcCheck>([](auto& r) { r.section_id_ = 252; })},
      {2, packed<CSFmcCheck>([](auto& r) { r.section_id_ = 254; })},
      {6, packed<CSFmcCheck>([](auto& r) { r.section_id_ = 255; })},
      {1, packed<SCSectionCheckReq>([](auto& r) { r.section_id_ = 251; })},
      {13, packed<SCSectionCheckReq>([](auto& r) { r.section_id_ = 252; })},
      {7, packed<SCSecondSection>([](auto& r) { r.piece_num_ = 3; })},
      {13, packed<SCThirdSection2>([](auto& r) { r.piece_num_ = 3; })},
      {9, packed<SCFourthSection>([](auto& r) { r.count_ = 2; })},
      {20, packed<CSFmcPunishThreadInfo>()},
      {5, packed<CSFmc2Check>([](auto& r) { r.la_cmd_index_ = 254; })},
      {19, packed<CSFmc2Check>([](auto& r) { r.la_cmd_index_ = 252; })},
      {6, packed<CSFmc2Check>([](auto& r) { r.la_cmd_index_ = 253; })},
      {7, packed<CSFmc2Check>([](auto& r) { r.la_cmd_index_ = 255; })},
      {13, packed<CSFmc2ExeResult>()},
      {26, packed<CSFmc2ExeResult>([](auto& r) { r.result_index_ = 26; })},
      {17, packed<CSFmc2ExeResult>([](auto& r) { r.result_index_ = 27; })},
      {14, packed<CSFmc2ExeResult>([](auto& r) { r.result_index_ = 28; })},
      {602, packed<SCFmcSubDivReq>([](auto& r) { r.item_count_ = 50; })},
      {402, packed<SCFmcSubScanReqB>([](auto& r) { r.item_count_ = 50; })},
      {2041, packed<CSFmcToRpcp>([](auto& r) { r.count_ = 255; })},
      {713, packed<CSFmcToRpcp2>([](auto& r) { r.item_count_ = 50; })},
      {438, packed<CSRpcpScanInfo>([](auto& r) { r.item_num_ = 60; })},

      // memory
      {65541, packed<CSKernelMemInfo>([](auto& r) { r.read_size_ = 65536; })},
      {3, packed<CSProcessMemoryCheck>([](auto& r) { r.count_ = 1; })},
      {12, packed<CSProcessMemoryCheck>([](auto& r) {
         r.count_ = 1;
         r.process_mem_[0].info_type_ = 1;
       })},
      {61, packed<CSProcessMemCheckResult>([](auto& r) { r.hash_value_len_ = 50; })},
      {66, packed<CSFeatureScanItem>()},
      {1086, packed<CSFeatureScanItem>([](auto& r) { r.addr_num_ = 255; })},
      {511, packed<CSShareMemCheck>([](auto& r) { r.count_ = 255; })},
      {57, packed<SCCodeScanItem>([](auto& r) { r.code_len_ = 4; })},
      {31, packed<SCRangeCheckReq>([](auto& r) { r.count_ = 3; })},
      {2, packed<SCMemReadReqA>()},

      // the computer, its windows and devices
      {48, packed<CSSystemInfo>()},
      {13, packed<CSGameInfo>()},
      {6, packed<CSInfoSystem>([](auto& r) { r.item_len_ = 10; })},
      {14, packed<CSNetLinkItem>()},
      {6, packed<CSCheckChannelId>([](auto& r) { r.count_ = 1; })},
      {1035, packed<CSProcessWindow>([](auto& r) { r.num_ = 2; })},
      {2, packed<CSProcWindowInfo>()},
      {7, packed<CSProcWindowItem>()},
      {504, packed<CSWindowsObject>([](auto& r) { r.check_count_ = 500; })},
      {40, packed<CSMultiwndMemHardbreakCheck>([](auto& r) { r.hard_break_info_.count_ = 3; })},
      {4, packed<SCWindowCheckSendReq>()},
      {15, packed<SCWindowCheckSendReq>([](auto& r) {
         r.send_type_ = 1;
         r.check_info_.info_.check_count_ = 2;
       })},
      {11, packed<SCCaptureScreenReq>([](auto& r) { r.capture_screen_times_ = 2; })},
      {14, packed<CSCaptureScreen>()},
      {17, packed<CSHidDevice>([](auto& r) { r.count_ = 1; })},
      {1810, packed<CSMouseButton>([](auto& r) { r.mouse_move_item_count_ = 255; })},
      {251, packed<CSCheckKeyboardResult>([](auto& r) { r.count_ = 50; })},
      {197, packed<CSSpeedUp>()},
      {25, packed<CSSpeedUpCheck>()},
      {13, packed<CSSpeedUpEcho>()},
      {10, packed<SCCallFuncWaitSeq>()},

      // module integrity, files, processes
      {22, packed<CSDllSelfLoadItem>()},
      {10, packed<CSDllInfoReadMem>()},
      {11, packed<CSDllReadMemItem>()},
      {43, packed<SCPtrChainHashItem>([](auto& r) { r.level_ = 10; })},
      {65545, packed<CSFileCheck>([](auto& r) {
         r.info_type_ = 2;
         r.info_.file_content_.content_len_ = 65536;
       })},
      {13, packed<SCFileCheckReq>()},
      {2275, packed<CSIconInfo>([](auto& r) {
         r.process_path_len_ = 255;
         r.real_upload_size_ = 2000;
       })},
      {18, packed<SCProcMatchReqB>()},
      {18, packed<SCProcTimeMatchReq>()},
      {34, packed<SCProcMatchHashCheck>([](auto& r) { r.check_count_ = 1; })},
      {21, packed<SCProcWindowCacheCheck>()},
      {42, packed<SCProcWindowCheck>([](auto& r) { r.check_count_ = 10; })},

      // commands
      {4111, packed<SCCommCtrlCmd>([](auto& r) { r.cmd_data_size_ = 4096; })},
      {29, packed<SCCommCtrlCmdEx>([](auto& r) { r.cmd_data_size_ = 3; })},
      {22, packed<CSCmdSendBack>()},
      {65544, packed<CSDynamicCode>([](auto& r) { r.data_len_ = 65536; })},
      {2044, packed<SCCmdBufReq>([](auto& r) { r.item_count_ = 255; })},
      {258, packed<SCFilterCheckReq>([](auto& r) { r.filter_len_ = 255; })},
      {256, packed<SCBinDataReq>([](auto& r) { r.bin_len_ = 255; })},
  };
  expect_sizes(ksb::kOk, cases);
}

// A record with such a count is packed up to the array. The size is that of the fields before it.
TEST(CheckRecords, StopAtACountAboveItsBound) {
  const SizeCase cases[] = {
      {49, packed<CSModuleFileInfo>([](auto& r) { r.version_info_type_ = 51; })},
      {1, packed<CSMultiStackCheck>([](auto& r) { r.num_ = 11; })},
      {9, packed<CSMultiStackItem>([](auto& r) { r.check_count_ = 11; })},
      {1, packed<CSSingleStackCheck>([](auto& r) { r.count_ = 11; })},
      {1, packed<CSDynamicCallStackInfo>([](auto& r) { r.item_num_ = 51; })},
      {2, packed<CSDynamicCallStackItem>([](auto& r) { r.level_ = 4; })},
      {2, packed<CSHookApiArgs>([](auto& r) { r.upload_para_count_ = 9; })},
      {36, packed<CSHookApiArgs>([](auto& r) {
         r.upload_para_count_ = 8;
         r.upload_reg_count_ = 9;
       })},
      {1, packed<CSDeleteDynamicHookResult>([](auto& r) { r.item_num_ = 51; })},
      {1, packed<CSFmc2FirstSecondSection>([](auto& r) { r.big_piece_hash_num_ = 31; })},
      {2, packed<CSFmc2FirstSecondSection>([](auto& r) { r.small_piece_hash_num_ = 31; })},
      {1, packed<CSFmc2ThirdSection>([](auto& r) { r.count_ = 31; })},
      {14, packed<CSFmc2FourthScanInfo>([](auto& r) { r.detail_len_ = 1001; })},
      {3, packed<SCFmcMemDataReq>([](auto& r) { r.mem_data_len_ = 5121; })},
      {2, packed<SCFmcSubDivReq>([](auto& r) { r.item_count_ = 51; })},
      {2, packed<SCFmcSubScanReqA>([](auto& r) { r.item_count_ = 51; })},
      {13, packed<CSFmcToRpcp2>([](auto& r) { r.item_count_ = 51; })},
      {18, packed<CSRpcpScanInfo>([](auto& r) { r.item_num_ = 61; })},
      {5, packed<CSProcessMemInfo>([](auto& r) { r.read_size_ = 65537; })},
      {9, packed<CSProcessMemCheckInfo>([](auto& r) { r.check_count_ = 51; })},
      {11, packed<CSProcessMemCheckResult>([](auto& r) { r.hash_value_len_ = 51; })},
      {66, packed<CSFeatureScanItem>([](auto& r) { r.addr_num_ = 256; })},
      {53, packed<SCCodeScanItem>([](auto& r) { r.code_len_ = 256; })},
      {1, packed<CSWindowInfo>([](auto& r) { r.check_num_ = 51; })},
      {2, packed<CSProcWindowInfo>([](auto& r) { r.window_count_ = 51; })},
      {4, packed<CSWindowsObject>([](auto& r) { r.check_count_ = 501; })},
      {1, packed<SCWindowSendList>([](auto& r) { r.check_count_ = 11; })},
      {1, packed<CSCheckKeyboardResult>([](auto& r) { r.count_ = 51; })},
      {1, packed<CSCheckEventActiveWindowList>([](auto& r) { r.count_ = 51; })},
      {4, packed<CSHidDevice>([](auto& r) { r.count_ = 256; })},
      {3, packed<SCPtrChainHashItem>([](auto& r) { r.level_ = 11; })},
      {8, packed<CSFileContent>([](auto& r) { r.content_len_ = 65537; })},
      {20, packed<CSIconInfo>([](auto& r) { r.real_upload_size_ = 2001; })},
      {22, packed<SCProcWindowCheck>([](auto& r) { r.check_count_ = 11; })},
      {15, packed<SCCommCtrlCmd>([](auto& r) { r.cmd_data_size_ = 4097; })},
      {8, packed<CSDynamicCode>([](auto& r) { r.data_len_ = 65537; })},
      {4, packed<SCCmdBufReq>([](auto& r) { r.item_count_ = 256; })},
  };
  expect_sizes(ksb::kCountTooLarge, cases);
}

TEST(CheckRecords, PackByteForByte) {
  const BytesCase cases[] = {
      {"00 00", packed<CSDllIntegrity>()},
      {"02 05 03 61 62 63", packed<CSDllIntegrity>([](auto& r) {
         r.info_type_ = 2;
         r.info_.dll_info_error_.err_code_ = 5;
         r.info_.dll_info_error_.module_name_len_ = 3;
         memcpy(r.info_.dll_info_error_.module_name_, "abc", 3);
       })},
      {"03", packed<CSDllIntegrity>([](auto& r) { r.info_type_ = 3; })},
      {"00 05", packed<CSFileCheck>([](auto& r) { r.info_.file_err_.error_code_ = 5; })},
      {"01 00 00", packed<CSOvrkPmzCheck>([](auto& r) { r.count_ = 1; })},
      {"01 00 02 00 03", packed<CSCheckEventActiveWindowResult>([](auto& r) {
         r.event_id_ = 1;
         r.active_times_ = 2;
         r.unactive_times_ = 3;
       })},
      {"00 00 00 00 00 00", packed<SCModuleCheckReq>()},
      {"00 00 01 02", packed<SCMouseCtrlReq>([](auto& r) { r.mouse_ctrl_code_ = 258; })},
      {"ff ff ff ff 00 00 00 00 00 00 00 00 00 00 00 00",
       packed<CSWindowRect>([](auto& r) { r.left_ = -1; })},
      // By default, an extended command asks for an acknowledgement.
      {"00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 01 00 00 00 00 00 00 00 00",
       packed<SCCommCtrlCmdEx>()},
  };
  expect_bytes(cases);
}

}  // namespace
