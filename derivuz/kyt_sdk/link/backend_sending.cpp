#include "derivuz/kyt_sdk/link/backend_sending.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/punishment.ksb.h"

namespace kyt_sdk_impl::KytSdkCommSvc {
namespace {

// The account that the log shows for a message that concerns no player.
const AccountRecord& no_account() {
  static const AccountRecord account = [] {
    AccountRecord record;
    record.construct();
    record.account_id_.account_[0] = '0';
    record.account_id_.account_[1] = '\0';
    return record;
  }();
  return account;
}

int32_t report(int32_t result, const FrameHeading& heading) {
  const LocalLogScope local_log;
  const AccountRecord& account = heading.account ? *heading.account : no_account();
  if (result != 0) {
    count(KytSdkStatId::kSendsFailed, heading.command);
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "send to backend fail, proxy: %hu|%u, recv: %hu|%u, ret=%d",
                           heading.proxy.services_type_, heading.proxy.services_id_,
                           heading.receiver.services_type_, heading.receiver.services_id_, result);
    return -1;
  }
  SDK_LOG_PLAYER(kLogDebug, account, "send_data cmd: %u, recv: %u|%u, proxy: %u|%u.",
                 heading.command, heading.receiver.services_type_, heading.receiver.services_id_,
                 heading.proxy.services_type_, heading.proxy.services_id_);
  return 0;
}

}  // namespace

int32_t send_pkg_to_backend(uint32_t command, const AccountRecord* account, const AppData& data,
                            ServicesId receiver, ServicesId proxy,
                            uint32_t backfill_transaction_id) {
  const FrameHeading heading = {.command = command,
                                .receiver = receiver,
                                .proxy = proxy,
                                .backfill_transaction_id = backfill_transaction_id,
                                .account = account};
  return report(KytSdkIOHelper::send_data(heading, data), heading);
}

int32_t send_pkg_to_backend(uint32_t command, const AccountRecord* account, const void* data,
                            uint16_t length, ServicesId receiver, ServicesId proxy) {
  const FrameHeading heading = {
      .command = command, .receiver = receiver, .proxy = proxy, .account = account};
  return report(KytSdkIOHelper::send_data(heading, data, length), heading);
}

int32_t send_pkg_to_data_proxy(uint32_t command, const AccountRecord* account, const AppData& data,
                               uint32_t backfill_transaction_id) {
  return send_pkg_to_backend(command, account, data, kBackendService, {kDataProxy, 0},
                             backfill_transaction_id);
}

int32_t response_punish_result(const AccountRecord* account, uint16_t room_id, uint32_t result,
                               uint32_t backfill_transaction_id) {
  PunishClientResult answer;
  answer.room_id_ = room_id;
  answer.result_ = result;
  return send_pkg_to_data_proxy(commands::kPunishResult, account, answer, backfill_transaction_id);
}

}  // namespace kyt_sdk_impl::KytSdkCommSvc
