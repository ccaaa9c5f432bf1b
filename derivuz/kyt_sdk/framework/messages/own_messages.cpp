// The start, the proc loop and the configuration thread send these messages. The I/O thread may
// report the loss of a message before the function that sends it has returned. So the mark "owed"
// is cleared before the message is sent: if it were cleared afterwards, the loss would be
// forgotten. At worst, the backend gets a message twice.
#include "derivuz/kyt_sdk/framework/messages/own_messages.h"

#include <atomic>
#include <optional>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/mask_token.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/messages/version_info.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/user.ksb.h"
#include "derivuz/kyt_sdk/protocol/ticket.ksb.h"

namespace kyt_sdk_impl {
namespace {

constexpr ServicesId kVersionService(5505, 0);

std::atomic<bool> token_is_owed{false};
std::atomic<bool> version_report_is_owed{false};

template <class Send>
int32_t send_or_owe(std::atomic<bool>& is_owed, Send send) {
  is_owed = false;
  const int32_t result = guarded(send, -1);
  if (result != 0) is_owed = true;
  return result;
}

}  // namespace

void KytSdkFramework::send_auth_token(const std::string& token) {
  const AccountRecord account = KytSdkAccountAdapter::make_fake_account("fake-account-token");
  AuthTokenReport report;
  report.construct();
  report.game_id_ = get_game_id();
  QOL_LIB::bounded_strcpy(report.auth_token_, token.c_str());
  report.is_default_token_ = get_use_builtin_token();
  const int32_t result = send_or_owe(token_is_owed, [&] {
    return KytSdkCommSvc::send_pkg_to_data_proxy(commands::kTokenReport, &account, report);
  });
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "send auth token to backend err token = %s ret = %d",
                    mask_token(token).c_str(), result);
  }
}

void KytSdkFramework::send_auth_token_if_owed() {
  if (token_is_owed && get_frame_init_network_status() == 0) send_auth_token(get_auth_token());
}

void KytSdkFramework::note_lost_message(std::optional<uint32_t> command) {
  if (!command || command == commands::kTokenReport) token_is_owed = true;
  if (!command || command == commands::kVersionReport) version_report_is_owed = true;
}

void KytSdkFrameworkHelper::send_keepalive_pkg(uint32_t proxy_type) {
  kyt_sdk_log_msg(kLogInfo, "try to send a keep-alive data packet to the proxy server: %u",
                  proxy_type);
  if (proxy_type != kDataProxy && proxy_type != kBusiProxy) {
    SDK_LOG(kLogError, "invalid proxy type: %u", proxy_type);
    return;
  }
  const AccountRecord account = KytSdkAccountAdapter::make_fake_account("fake-account-keepalive");
  KeepaliveReq request;
  request.construct();
  request.last_keepalive_time_ = static_cast<uint32_t>(QOL_OS::gettimeofday().seconds());
  const uint32_t command =
      proxy_type == kDataProxy ? commands::kDataProxyKeepAlive : commands::kBusiProxyKeepAlive;
  const int32_t result =
      KytSdkCommSvc::send_pkg_to_backend(command, &account, request, KytSdkCommSvc::kBackendService,
                                         ServicesId(static_cast<uint16_t>(proxy_type), 0));
  if (result != 0) {
    SDK_LOG(kLogError, "fail to send keep-alive data to proxy, type: %u ret: %d", proxy_type,
            result);
  }
}

int32_t KytSdkFrameworkHelper::send_version_report_v3(uint32_t game_id) {
  SdkInitInfoV3 info = get_sdk_init_info();
  return send_or_owe(version_report_is_owed, [&] {
    return KytSdkIOHelper::send_data({.command = commands::kVersionReport,
                                      .uin = game_id,
                                      .receiver = kVersionService,
                                      .proxy = {kDataProxy, 0}},
                                     info);
  });
}

bool KytSdkFrameworkHelper::is_version_report_owed() { return version_report_is_owed; }

}  // namespace kyt_sdk_impl
