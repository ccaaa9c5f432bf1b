// A module may call these functions on any of its threads, from its init() until its fini() has
// returned. Modules start before the link to the backend does: until then, sending fails and does
// no harm. And when a start has failed, the modules end before the link.
#include "derivuz/kyt_sdk/framework/kytsdk_so/module_services.h"

#include <cstdarg>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/net_log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkAccountAdapter::from_public;

class KytsdkData final : public kytsdk_so::KytsdkDataInf {
 public:
  int32_t send_data_to_svr(const KytSdkAccount* given, uint32_t command, uint16_t data_len,
                           const uint8_t* data, uint16_t server_type,
                           uint16_t proxy_type) override {
    if (!given) {
      SDK_LOG_LIMITED(kLogError, "NULL account_info");
      return kModuleDataNotSent;
    }
    const AccountRecord account = from_public(*given);
    if (!data || data_len == 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account, "NULL data, data len: %hu", data_len);
      return kModuleDataNotSent;
    }
    const auto send = [&] {
      return KytSdkCommSvc::send_pkg_to_backend(command, &account, data, data_len, {server_type, 0},
                                                {proxy_type, 0});
    };
    if (const int32_t result = guarded(send, -1); result != 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account,
                             "fail to send data to svr, svr_type: %u|%u, cmd: %u, ret: %d",
                             server_type, proxy_type, command, result);
      return kModuleDataNotSent;
    }
    SDK_LOG_PLAYER(kLogDebug, account,
                   "succ to send data to backend, svr_type: %u|%u, cmd: %u, data_len: %u",
                   server_type, proxy_type, command, data_len);
    return 0;
  }

  int32_t send_anti_data_to_client(const KytSdkAccount* given, uint16_t, const uint8_t*) override {
    constexpr KytSdkAccount kNobody = {"0", 0, 0, 0, 0, 0, 0, {}};
    const AccountRecord account = from_public(given ? *given : kNobody);
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "not support for this version");
    return -1;
  }
};

class KytsdkBill final : public kytsdk_so::KytsdkBillInf {
 public:
  void write_bill(const KytSdkAccount* account, int32_t log_type, const char* text,
                  const std::vector<int32_t>& integers,
                  const std::vector<std::string>& strings) override {
    const auto write = [&] {
      CommBillRecord& bill = KytSdkBillRecorder::record();
      bill.set_account_record(from_public(account ? *account : KytSdkAccount{}))
          .set_log_type(static_cast<uint32_t>(log_type))
          .set_text(text ? text : "")
          .set_default_game_id(KytSdkFramework::get_game_id());
      for (const int32_t integer : integers) bill.add_int(integer);
      for (const std::string& string : strings) bill.add_str(string);
      bill.flush();
      return 0;
    };
    guarded(write, 0);
  }
};

class KytsdkLog final : public kytsdk_so::KytsdkLogInf {
 public:
// A macro, since a function can't pass its "..." on to another function.
#define LOG_FUNCTION(name, level)                        \
  void name(const char* format, ...) override {          \
    if (!format || !QOL_LIB::log_enabled(level)) return; \
    va_list arguments;                                   \
    va_start(arguments, format);                         \
    kyt_sdk_vlog_msg(level, format, arguments);          \
    va_end(arguments);                                   \
  }
  LOG_FUNCTION(log_trace, kLogTrace)
  LOG_FUNCTION(log_debug, kLogDebug)
  LOG_FUNCTION(log_info, kLogInfo)
  LOG_FUNCTION(log_error, kLogError)
  LOG_FUNCTION(log_fatal, kLogFatal)
#undef LOG_FUNCTION
};

class KytsdkMonitor final : public kytsdk_so::KytsdkMonitorInf {
 public:
  int32_t add_stat(uint32_t item_id, uint32_t game_id, int32_t sub_id, int32_t delta) override {
    // A negative delta becomes a huge number. Adding it wraps the sum around, and so subtracts.
    const auto summand = static_cast<uint64_t>(int64_t{delta});
    return KytSdkReporter::instance().inc_stat(KytSdkStatId{item_id}, game_id,
                                               static_cast<uint32_t>(sub_id), summand);
  }

  int32_t add_stat_one(uint32_t item_id, uint32_t game_id, int32_t sub_id) override {
    return add_stat(item_id, game_id, sub_id, 1);
  }

  int32_t set_stat(uint32_t item_id, uint32_t game_id, int32_t sub_id, uint32_t value) override {
    return KytSdkReporter::instance().set_stat(KytSdkStatId{item_id}, game_id,
                                               static_cast<uint32_t>(sub_id), value);
  }
};

class KytsdkFactory final : public kytsdk_so::KytsdkFactoryInf {
 public:
  kytsdk_so::KytsdkDataInf* get_data() override { return &data_; }
  kytsdk_so::KytsdkBillInf* get_bill() override { return &bill_; }
  kytsdk_so::KytsdkLogInf* get_log() override { return &log_; }
  kytsdk_so::KytsdkMonitorInf* get_monitor() override { return &monitor_; }

 private:
  KytsdkData data_;
  KytsdkBill bill_;
  KytsdkLog log_;
  KytsdkMonitor monitor_;
};

}  // namespace

kytsdk_so::KytsdkFactoryInf& module_services() {
  static auto* const factory = new KytsdkFactory;
  return *factory;
}

}  // namespace kyt_sdk_impl
