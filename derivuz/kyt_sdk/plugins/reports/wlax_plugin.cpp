#include "derivuz/kyt_sdk/plugins/reports/wlax_plugin.h"

#include <cstring>

#include "commlib/qollib/hash/crc.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/service/event_log.ksb.h"

namespace kyt_sdk_impl {

static_assert(sizeof(WlaxLogRecord::log_name_) == WlaxPluginMsg::kLongestName + 1);
static_assert(sizeof(WlaxLogRecord::log_buf_) == WlaxPluginMsg::kLongestLine + 1);

KytSdkWlaxPlugin::KytSdkWlaxPlugin() : FeaturePlugin({kEventLogNotInited, kNoEvent}) {}

int32_t KytSdkWlaxPlugin::from_game(WlaxPluginMsg& event) {
  // The record has 64 KB. Only those bytes are written that will be sent.
  auto& record = QOL_LIB::thread_own<WlaxLogRecord>();
  record.log_name_[event.name.copy(record.log_name_, WlaxPluginMsg::kLongestName)] = '\0';
  record.log_buf_[event.line.copy(record.log_buf_, WlaxPluginMsg::kLongestLine)] = '\0';
  memset(record.reserverd_, 0, sizeof(record.reserverd_));

  const uint16_t name_crc = QOL_LIB::crc16(0, event.name.data(), event.name.size());
  if (KytSdkCommSvc::send_pkg_to_data_proxy(event.command, &event.account, record) != 0) {
    count(KytSdkStatId::kEventsNotSent, name_crc);
    return kEventNotSent;
  }
  SDK_LOG_PLAYER(kLogDebug, event.account, "succ send wlax %s(%hu)", record.log_name_, name_crc);
  count(KytSdkStatId::kEventsSent, name_crc);
  return 0;
}

}  // namespace kyt_sdk_impl
