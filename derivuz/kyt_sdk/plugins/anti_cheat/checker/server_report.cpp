#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_report.h"

#include <algorithm>
#include <span>

#include "commlib/qollib/hash/crc.h"
#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/integrate_check_tool.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/heads.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/server_info.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/sink.ksb.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {
namespace {

// The largest item is the environment, as packets in reports have at most YUF_SDK_MAX_PACKET_LEN
// bytes. 512 more bytes are enough for the lengths of the environment's texts, the other members of
// the report, and the package's head.
constexpr size_t kLongestPackage = sizeof(ServerInfClientEnv) + 512;

// Returns the length of the package, or 0 if the report can't be packed.
size_t pack_report(const AccountRecord& account, ServerInfo type, const AppData& item,
                   std::span<uint8_t> package) {
  auto& report = QOL_LIB::thread_own<SCReportServerInfInfo>();
  report.construct();
  report.data_type_ = static_cast<uint32_t>(type);
  report.account_ = account;
  report.time_ = static_cast<uint32_t>(QOL_OS::wall_seconds());
  report.ip_ = KytSdkSelfSvcInfo::instance().local_ip();
  report.pid_ = QOL_OS::getpid();
  size_t length = 0;
  if (const int32_t result = item.pack(report.data_, sizeof(report.data_), &length); result != 0) {
    SDK_LOG_LIMITED(kLogInfo, "fail to pack server info, type: %u, ret: %d", report.data_type_,
                    result);
    return 0;
  }
  report.data_len_ = static_cast<uint32_t>(length);

  GameChannelPkgHead head = {};  // these reports have no version, so version_ stays 0
  const auto body = package.subspan(sizeof(head));
  if (report.pack_to_buffer(body.data(), body.size(), &length) != 0) return 0;
  head.cmd_ = kServerInfo;
  head.pkg_len_ = static_cast<uint16_t>(sizeof(head) + length);
  head.pack_to_buffer(package.data(), sizeof(head), nullptr);
  return head.pkg_len_;
}

void send_to_sink(const AccountRecord& account, std::span<const uint8_t> package) {
  constexpr ServicesId kSinkService(5711, 0);
  auto& sink = QOL_LIB::thread_own<SinkPkg>();
  sink.head_.construct();
  sink.head_.cmd_ = commands::kSinkRequest;
  sink.head_.max_retry_time_ = 30;
  CSSinkReq& request = sink.body_.cs_sink_req_;
  request.construct();
  // The protocol fixes both numbers for the checker's reports.
  request.sink_head_.cmd_ = 10000;
  request.sink_head_.cschannel_id_ = 111;
  request.sink_data_.crc_ = QOL_LIB::checksum(package);
  request.sink_data_.data_len_ = static_cast<uint32_t>(package.size());
  std::ranges::copy(package, request.sink_data_.data_);
  request.need_channel_head_ = 1;
  KytSdkCommSvc::send_pkg_to_backend(commands::kSinkRequest, &account, sink, kSinkService,
                                     {kDataProxy, 0});
}

}  // namespace

void send_server_interface_info_to_checker(const YufSdkAccount& player, ServerInfo type,
                                           const AppData& item) {
  const AccountRecord account = KytSdkAccountAdapter::set_server_account(player);
  uint8_t package[kLongestPackage];
  const size_t length = pack_report(account, type, item, package);
  if (length == 0) return;
  if (type != ServerInfo::kFlood)
    KytSdkCommSvc::send_data_to_client_directly(0, account, package, static_cast<uint16_t>(length));
  send_to_sink(account, {package, length});
}

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
