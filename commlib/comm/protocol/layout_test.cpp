// Other services read these records, so their bytes must stay the same.
#include <gtest/gtest.h>

#include "commlib/comm/protocol/cfgsvr_configs.ksb.h"
#include "commlib/comm/protocol/cfgsvr_services.ksb.h"
#include "commlib/comm/protocol/cfgsvr_sync.ksb.h"
#include "commlib/comm/protocol/log.ksb.h"
#include "commlib/comm/protocol/route.ksb.h"
#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/testing/packed.h"

namespace {

using ksb::BytesCase;
using ksb::expect_bytes;
using ksb::expect_sizes;
using ksb::packed;
using ksb::SizeCase;

TEST(FrameworkRecords, TakeTheBytesThatPeersExpect) {
  const SizeCase cases[] = {
      // routes and times
      {24, packed<ReqRspTimeTrace>()},
      {25, packed<LightServiceInfo>()},
      {4, packed<PublishTime>()},
      {5, packed<LightServiceItem>()},
      {6, packed<ServicesIdInfo>()},
      {16, packed<ServiceBindInfo>()},
      {4, packed<CommResult>()},
      {8, packed<TimeSecUsec>()},

      // lines for the log server
      {5, packed<CommStringBuffer>()},
      {32 + 5, packed<CommLogHead>()},
      {44, packed<CommLogPkg>()},
      {36, packed<CommWlaxLogHead>()},
      {1, packed<CommCacheTimeOut>()},

      // the configuration server: what its messages are made of
      {11, packed<CfgSvrCfgBaseInfo>()},
      {21, packed<CfgSvrCfgMd5Info>()},
      {15, packed<CfgSvrCfgInfo>()},
      {25, packed<CfgSvrCfgStorageItem>()},
      {19, packed<CfgSvrCfgStorageInfo>()},
      {10, packed<CfgSvrDeployInfo>()},
      {10, packed<CfgSvrSvrIpInfo>()},
      {36, packed<CfgSvrSvrInfo>()},
      {30, packed<CfgSvrSvrInfoLite>()},
      {10, packed<CfgSvrSlaveStatus>()},
      {6, packed<CfgSvrSvcKey>()},

      // services
      {14, packed<CfgSvrGetSvcIdReq>()},
      {4, packed<CfgSvrGetSvcIdNoGameReq>()},
      {22, packed<CfgSvrGetSvcIdRsp>()},
      {14, packed<CfgSvrGetSvcInfoReq>()},
      {4, packed<CfgSvrGetSvcInfoNoGameReq>()},
      {50, packed<CfgSvrGetSvcInfoRsp>()},
      {6, packed<CfgSvrGetIpInfoReq>()},
      {20, packed<CfgSvrGetIpInfoRsp>()},
      {10, packed<CfgSvrGetIpInfoBatchReq>()},
      {14, packed<CfgSvrGetIpInfoBatchRsp>()},
      {6, packed<CfgSvrGetSlaveInfoBySvcidReq>()},
      {16, packed<CfgSvrGetSlaveInfoRsp>()},
      {6, packed<CfgSvrGetDeployInfoReq>()},
      {14, packed<CfgSvrGetDeployInfoRsp>()},
      {8, packed<CfgSvrGetSvcIpListReq>()},
      {16, packed<CfgSvrGetSvcIpListRsp>()},
      {54, packed<CfgSvrSvcAllCfgInfoRsp>()},
      {7, packed<CfgSvrSvcAppFlag>()},

      // configuration files
      {6, packed<CfgSvrGetConfigNameListReq>()},
      {10, packed<CfgSvrGetConfigNameListRsp>()},
      {11, packed<CfgSvrGetConfigUpdateListReq>()},
      {10, packed<CfgSvrGetConfigUpdateListRsp>()},
      {31, packed<CfgSvrGetConfigFileReq>()},
      {39, packed<CfgSvrGetConfigFileRsp>()},
      {10, packed<CfgSvrConfigMd5List>()},
      {4, packed<CfgSvrConfigNameList>()},
      {10, packed<CfgSvrRcvdConfigNum>()},
      {10, packed<CfgSvrSvcConfigNameList>()},
      {4, packed<CfgSvrConfigDelList>()},
      {64039, packed<CfgSvrGetConfigFileRsp>([](auto& r) { r.data_len_ = 64000; })},

      // lists that are kept in step
      {4, packed<CfgSvrSlaveList>()},
      {8, packed<CfgSvrConfigSyncList>()},
      {8, packed<CfgSvrConfigInfoSeqList>()},
      {4, packed<CfgSvrConfigResult>()},
      {4, packed<CfgSvrExpectCfgIndex>()},
      {19, packed<CfgSvrIndexedCfgInfo>()},
      {4, packed<CfgSvrConfigInfoList>()},
      {58, packed<CfgSvrAllInfo>()},
      {4, packed<CfgSvrTotalSvrNum>()},
      {4, packed<CfgSvrCurrSvrNum>()},
      {8, packed<CfgSvrSvrSyncList>()},
      {38, packed<CfgSvrSvrUpdateInfo>()},
      {32, packed<CfgSvrSvrUpdateInfoLite>()},
      {4, packed<CfgSvrSvrUpdateList>()},
      {4, packed<CfgSvrSvrUpdateListLite>()},
      {4, packed<CfgSvrSyncResult>()},
  };
  expect_sizes(ksb::kOk, cases);
}

// The sizes are those of the fields before the array: they have been written by then.
TEST(FrameworkRecords, StopAtACountAboveItsBound) {
  const SizeCase cases[] = {
      {12, packed<FrameRouteInfo>([](auto& r) { r.recver_count_ = 101; })},
      {20, packed<LightServiceInfo>([](auto& r) { r.svr_cnt_ = 129; })},
      {44, packed<CommLogPkg>([](auto& r) { r.log_data_len = 1048577; })},
      {36, packed<CommWlaxLogHead>([](auto& r) { r.scene_extend_value_count = 1001; })},
      {10, packed<CfgSvrGetIpInfoBatchReq>([](auto& r) { r.svc_num_ = 2049; })},
      {46, packed<CfgSvrGetSvcInfoRsp>([](auto& r) { r.deploy_info_num_ = 1025; })},
      {54, packed<CfgSvrSvcAllCfgInfoRsp>([](auto& r) { r.cfg_num_ = 501; })},
      {10, packed<CfgSvrGetConfigNameListRsp>([](auto& r) { r.cfg_num_ = 1025; })},
      {39, packed<CfgSvrGetConfigFileRsp>([](auto& r) { r.data_len_ = 64001; })},
      {8, packed<CfgSvrConfigSyncList>([](auto& r) { r.syn_cfg_info_num_ = 2049; })},
      {4, packed<CfgSvrSlaveList>([](auto& r) { r.slave_num_ = 1025; })},
  };
  expect_sizes(ksb::kCountTooLarge, cases);

  const SizeCase negative[] = {
      {8, packed<CfgSvrConfigSyncList>([](auto& r) { r.syn_cfg_info_num_ = -1; })}};
  expect_sizes(ksb::kCountNegative, negative);
}

TEST(FrameworkRecords, PackByteForByte) {
  const BytesCase cases[] = {
      {"00 00 00 01 00 00 00 02 00 00 00 01 4e 47 00 00 00 00", packed<FrameRouteInfo>([](auto& r) {
         r.idc_ = 1;
         r.world_ = 2;
         r.recver_count_ = 1;
         r.recver_info_[0].services_type_ = 20039;
       })},
      {"00 00 00 2c 00 00 00 01 00 00 00 01 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 "
       "00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00",
       packed<CommLogPkg>([](auto& r) { r.log_pkg_len = r.version = 9; })},
      {"00 00 00 01 00 00 00 02 00 03", packed<CfgSvrDeployInfo>([](auto& r) {
         r.game_id_ = 1;
         r.idc_no_ = 2;
         r.world_ = 3;
       })},
      {"00 00 00 01 00 02 00 00 00 00 00 00 00 03", packed<CfgSvrGetSvcIdReq>([](auto& r) {
         r.game_id_ = 1;
         r.svc_type_ = 2;
         r.svc_index_ = 3;
       })},
      {"ff ff ff ff", packed<CfgSvrSyncResult>([](auto& r) { r.result_ = -1; })},
  };
  expect_bytes(cases);
}

// Older configuration servers don't know is_app_.
TEST(FrameworkRecords, LeaveOutWhatAnOlderPeerDoesNotKnow) {
  const SizeCase cases[] = {{6, packed<CfgSvrSvcAppFlag>([](auto&) {}, 1)}};
  expect_sizes(ksb::kOk, cases);
}

}  // namespace
