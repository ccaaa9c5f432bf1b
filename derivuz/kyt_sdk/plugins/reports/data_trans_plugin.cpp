#include "derivuz/kyt_sdk/plugins/reports/data_trans_plugin.h"

#include <algorithm>

#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/plugins/forwarded_frame.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/business_data.ksb.h"

namespace kyt_sdk_impl {
namespace {

constexpr ServicesId kBusinessService(35, 0);

int32_t forward_trans_data(const AccountRecord& account, SdkToBusiData& record) {
  const int32_t result = forward_frame(commands::kBusinessData, kBusinessService, account, record);
  if (result == kEncodeFailed) return kForwardFrameTooBig;
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "forward pkg failed, ret: %d", result);
    return kForwardNotSent;
  }
  SDK_LOG_PLAYER(kLogDebug, account, "succ forward data, inner cmd: %u, proxy: 0|0, recv: %u|%u",
                 commands::kBusinessData, kBusinessService.services_type_,
                 kBusinessService.services_id_);
  return 0;
}

int32_t forward_latrans_adapt_data(const DataTransMsg& message) {
  if (message.data.size() > sizeof(SdkToBusiData::data_)) {
    SDK_LOG_LIMITED(kLogError, "sdk_to_busi.data_len_(%zu) > sizeof(sdk_to_busi.data_)",
                    message.data.size());
    return kForwardDataTooLong;
  }
  auto& record = QOL_LIB::thread_own<SdkToBusiData>();
  record.world_id_ = static_cast<uint16_t>(message.account.world_id_);
  record.src_id_ = 0;
  record.data_len_ = static_cast<uint16_t>(message.data.size());
  std::ranges::copy(message.data, record.data_);
  return forward_trans_data(message.account, record);
}

}  // namespace

KytSdkDataTransPlugin::KytSdkDataTransPlugin()
    : FeaturePlugin({kForwardNotInited, kNoForwardData}) {}

int32_t KytSdkDataTransPlugin::from_game(DataTransMsg& message) {
  int32_t result = kForwardTypeUnknown;
  if (message.msg_id == DataTransMsg::kForwardData)
    result = forward_latrans_adapt_data(message);
  else
    SDK_LOG_LIMITED(kLogError, "unknown msg_id: %d", message.msg_id);
  count(KytSdkStatId::kDataForwarded, message.msg_id);
  if (result != 0) count(KytSdkStatId::kDataNotForwarded, message.msg_id);
  return result;
}

}  // namespace kyt_sdk_impl
