#include "derivuz/kyt_sdk/framework/kytsdk_so/module_services.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstring>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using namespace kytsdk_so;

constexpr KytSdkAccount kAnn = {"Ann", 6, 1, 77, 5, 4, 3, {}};

// The place of a virtual function in its class's table. On this platform, a pointer to the function
// holds the place's offset in bytes, plus 1. The division drops the 1.
template <class Member>
size_t slot(Member function) {
  struct Parts {
    uintptr_t offset;
    ptrdiff_t adjustment;
  };
  return std::bit_cast<Parts>(function).offset / sizeof(void*);
}

template <class... Members>
std::vector<size_t> slots(Members... functions) {
  return {slot(functions)...};
}

TEST(ModuleContract, KeepsEachFunctionInItsSlot) {
  using Slots = std::vector<size_t>;  // the destructor takes the slots 0 and 1, reserved() takes 7
  using So = KytsdkSoInf;
  using Factory = KytsdkFactoryInf;
  using Log = KytsdkLogInf;
  using Monitor = KytsdkMonitorInf;
  EXPECT_EQ(slots(&So::plugin_init, &So::init, &So::fini, &So::on_server_msg, &So::on_client_msg,
                  &So::update_conf),
            (Slots{2, 3, 4, 5, 6, 8}));
  EXPECT_EQ(slots(&Factory::get_data, &Factory::get_bill, &Factory::get_log, &Factory::get_monitor),
            (Slots{2, 3, 4, 5}));
  EXPECT_EQ(slots(&KytsdkDataInf::send_data_to_svr, &KytsdkDataInf::send_anti_data_to_client),
            (Slots{2, 3}));
  EXPECT_EQ(slots(&KytsdkBillInf::write_bill), (Slots{2}));
  EXPECT_EQ(
      slots(&Log::log_trace, &Log::log_debug, &Log::log_info, &Log::log_error, &Log::log_fatal),
      (Slots{2, 3, 4, 5, 6}));
  EXPECT_EQ(slots(&Monitor::add_stat, &Monitor::add_stat_one, &Monitor::set_stat),
            (Slots{2, 3, 4}));
}

TEST(ModuleServices, SendOnlyWithAPlayerABodyAndALink) {
  in_fresh_process([] {
    KytsdkDataInf& data = *module_services().get_data();
    const std::vector<uint8_t> bytes(UINT16_MAX, 'x');
    const auto send = [&](const KytSdkAccount* account, uint16_t length, const uint8_t* from) {
      return data.send_data_to_svr(account, 9, length, from, 2014, 20040);
    };
    EXPECT_EQ(send(&kAnn, 1, bytes.data()), kModuleDataNotSent) << "before the link is up";
    ASSERT_EQ(KytSdkBusMgr::instance().init(), 0);
    EXPECT_EQ(send(nullptr, 1, bytes.data()), kModuleDataNotSent);
    EXPECT_EQ(send(&kAnn, 0, bytes.data()), kModuleDataNotSent);
    EXPECT_EQ(send(&kAnn, 1, nullptr), kModuleDataNotSent);
    EXPECT_EQ(send(&kAnn, UINT16_MAX, bytes.data()), kModuleDataNotSent);
    EXPECT_EQ(data.send_anti_data_to_client(&kAnn, 1, bytes.data()), -1);
    EXPECT_EQ(data.send_anti_data_to_client(nullptr, 0, nullptr), -1);
    EXPECT_EQ(send(&kAnn, 5, bytes.data()), 0);
    KytSdkAccount longest = kAnn;
    memset(longest.account_, 'a', 64);
    EXPECT_EQ(send(&longest, 65327, bytes.data()), 0)
        << "as many bytes as kyt_sdk/module.h promises";

    const auto sent = take_sent_messages();
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_EQ(sent[0].body, "xxxxx");
    EXPECT_EQ(sent[0].receiver, (WireService{2014, 0}));
    EXPECT_EQ(sent[0].target, (WireService{20040, 0})) << "the business proxy";
    EXPECT_EQ(sent[0].player, (WirePlayer{"Ann", 6, 1, 77, 5, 4, 3}));
  });
}

TEST(ModuleServices, WriteBillsForTheGameOfTheLibrary) {
  in_fresh_process([] {
    const TempRoot root;
    const auto settings = default_config();
    settings->log_config_.bill_output_ = 2;
    set_config(settings);
    KytSdkFramework::set_game_id(1234);
    ASSERT_EQ(KytSdkFramework::init_bill(), 0);
    KytsdkBillInf& bill = *module_services().get_bill();
    bill.write_bill(&kAnn, 7, "text", {-1, 2}, {"a", "b|", "c", "d", "e", "f"});
    bill.write_bill(nullptr, 8, nullptr, {}, {});

    const std::string bills = files_in("C:\\TEMP").begin()->second;
    for (const char* part : {"|7|1234|0|0|text|a|b |c|d|-1|2||", "|Ann|6|1|", "|0|8|1234|0|0|||"})
      EXPECT_NE(bills.find(part), bills.npos) << part << " in " << bills;
  });
}

TEST(ModuleServices, LogAtTheirLevels) {
  const LogLines lines(QOL_LIB::kLogDebug);
  KytsdkLogInf& log = *module_services().get_log();
  log.log_trace("too low");
  log.log_debug("%d", 2);
  log.log_info("%s", "three");
  log.log_error("four");
  log.log_fatal("%.1f", 6.0);
  EXPECT_EQ(lines.lines(), (std::vector<std::string>{"2 2", "3 three", "4 four", "6 6.0"}));
}

TEST(ModuleServices, Count) {
  KytsdkMonitorInf& monitor = *module_services().get_monitor();
  const auto value = [] { return KytSdkReporter::instance().value(KytSdkStatId{7}, 8, 9); };
  EXPECT_EQ(monitor.add_stat(7, 8, 9, 10), 0);
  EXPECT_EQ(monitor.add_stat_one(7, 8, 9), 0);
  EXPECT_EQ(monitor.add_stat(7, 8, 9, -4), 0);
  EXPECT_EQ(value(), 7u);
  EXPECT_EQ(monitor.set_stat(7, 8, 9, 3), 0);
  EXPECT_EQ(value(), 3u);
}

}  // namespace
}  // namespace kyt_sdk_impl
