// FeatureRoad tests a feature on its whole way, from the table that the game calls to the frame
// that the backend gets, and back. Only the sockets and the library's threads are missing
// (running_features.h).
//
//   FEATURE_TEST(EventLog, SendsALine) {
//     EXPECT_EQ(kyt_sdk_get_wlax_interf(nullptr)->send_wlax(&event), 0);
//     EXPECT_EQ(sent().command, commands::kEvent);
//   }
//
// Each test runs in a process of its own, since a feature can be activated only once in a process.
#pragma once

#include <gtest/gtest.h>

#include <ranges>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/interface/features/testing/running_features.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/files/temp_root.h"
#include "testing/process/fresh_process.h"

#define FEATURE_TEST(suite, name)                  \
  struct suite##name : FeatureRoad {               \
    void run();                                    \
  };                                               \
  TEST(suite, name) {                              \
    in_fresh_process([] { suite##name().run(); }); \
  }                                                \
  void suite##name::run()

namespace kyt_sdk_impl {

using Texts = std::vector<std::string>;

// Ann's game id isn't that of the library, and her world's id doesn't fit into 16 bits. So a test
// notices if one of them is replaced or cut.
inline constexpr KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 77, 70000, 8, 9, {}};
inline const WirePlayer kAnnOnWire = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 77, 70000, 8, 9};

// A test's callbacks call hear(), which adds a line to `game_heard` and returns `game_answer`.
inline Texts game_heard;
inline int32_t game_answer = 0;

template <class... Parts>
int32_t hear(Parts... parts) {
  std::ostringstream line;
  const char* between = "";
  ((line << std::exchange(between, " ") << parts), ...);
  game_heard.push_back(line.str());
  return game_answer;
}

class FeatureRoad : public RunningFeatures {
 protected:
  FeatureRoad() {
    configure([](Config&) {});
    EXPECT_EQ(KytSdkFramework::init_bill(), 0);
  }

  template <class Change>
  static void configure(Change change) {
    const auto settings = default_config();
    settings->log_config_.bill_output_ = 2;  // into the file
    change(*settings);
    set_config(settings);
  }

  static void close_interface(uint32_t bit) {
    configure([&](Config& settings) { settings.base_config_.close_interf_value_ = bit; });
  }

  // From now on, nothing can be sent to the backend.
  static void break_link() { KytSdkBusMgr::instance().fini(); }

  // Returns the only message that was sent since the last call.
  static WireMessage sent() {
    const auto messages = take_sent_messages();
    EXPECT_EQ(messages.size(), 1u);
    return messages.empty() ? WireMessage() : messages[0];
  }
  static bool nothing_sent() { return take_sent_messages().empty(); }

  // Returns the message's command, the type of the service that receives it, and the proxy, as in
  // "90005 to 5500 through 20039". 20039 is the data proxy, and 20040 the business proxy.
  static std::string way_of(const WireMessage& message) {
    return std::to_string(message.command) + " to " + std::to_string(message.receiver.type) +
           " through " + std::to_string(message.proxy.type);
  }

  static Texts heard() { return std::exchange(game_heard, {}); }

  static uint64_t counted(KytSdkStatId id, uint32_t sub_id = 0) {
    return KytSdkReporter::instance().value(id, kGame, sub_id);
  }

  // Returns the last bill with this log type: its text, and behind that all columns that are
  // neither empty nor about the account. The plugin that writes the bill says what its numbers are.
  static std::string bill(uint32_t log_type) {
    // The numbers of some columns in a bill (comm/bill/bill_record.h). The columns from kAccount on
    // are about the account, and those from kAddedColumns on are the ones of add_column().
    constexpr size_t kLogType = 3, kText = 7, kAccount = 81, kAddedColumns = 119;
    std::string file, found;
    QOL_OS::read_whole_file("C:\\TEMP\\kyt_sdk_bill.log", &file);
    for (const auto line : std::views::split(file, '\n')) {
      Texts columns;
      for (const auto column : std::views::split(line, '|'))
        columns.emplace_back(column.begin(), column.end());
      if (columns.size() <= kText || columns[kLogType] != std::to_string(log_type)) continue;
      found = columns[kText];
      for (size_t i = kText + 1; i < columns.size(); ++i)
        if (!columns[i].empty() && (i < kAccount || i >= kAddedColumns)) found += "|" + columns[i];
    }
    return found;
  }

  const TempRoot root_;
};

}  // namespace kyt_sdk_impl
