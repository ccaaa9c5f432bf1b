// FeatureRoad: a test with a game in front of the features' tables and a backend behind their
// plugins. All between them is the library's own, but for the sockets.
//
//   FEATURE_TEST(EventLog, SendsALine) {
//     EXPECT_EQ(kyt_sdk_get_wlax_interf(nullptr)->send_wlax(&event), 0);
//     EXPECT_EQ(sent().command, 90005u);
//   }
//
// Each has a process of its own, since a feature becomes active once in a process.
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

// Her game is not the library's, and her world has more than 16 bits.
inline constexpr KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 77, 70000, 8, 9, {}};
inline const WirePlayer kAnnOnWire = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 77, 70000, 8, 9};

// What a test's callbacks tell of their calls, and what they answer.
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

  // Nothing can be sent from then on.
  static void break_link() { KytSdkBusMgr::instance().fini(); }

  // The one message that reached the backend since the last time.
  static WireMessage sent() {
    const auto messages = take_sent_messages();
    EXPECT_EQ(messages.size(), 1u);
    return messages.empty() ? WireMessage() : messages[0];
  }
  static bool nothing_sent() { return take_sent_messages().empty(); }

  // "90005 to 5500 through 20039"
  static std::string way_of(const WireMessage& message) {
    return std::to_string(message.command) + " to " + std::to_string(message.receiver.type) +
           " through " + std::to_string(message.proxy.type);
  }

  static Texts heard() { return std::exchange(game_heard, {}); }

  static uint64_t counted(KytSdkStatId id, uint32_t sub_id = 0) {
    return KytSdkReporter::instance().value(id, kGame, sub_id);
  }

  // The last bill of that kind: its text and its own columns, without those that are empty.
  static std::string bill(uint32_t log_type) {
    constexpr size_t kKind = 3, kText = 7, kFirstOfAccount = 81, kFirstAdded = 119;
    std::string file, found;
    QOL_OS::read_whole_file("C:\\TEMP\\kyt_sdk_bill.log", &file);
    for (const auto line : std::views::split(file, '\n')) {
      Texts columns;
      for (const auto column : std::views::split(line, '|'))
        columns.emplace_back(column.begin(), column.end());
      if (columns.size() <= kText || columns[kKind] != std::to_string(log_type)) continue;
      found = columns[kText];
      for (size_t i = kText + 1; i < columns.size(); ++i)
        if (!columns[i].empty() && (i < kFirstOfAccount || i >= kFirstAdded))
          found += "|" + columns[i];
    }
    return found;
  }

  const TempRoot root_;
};

}  // namespace kyt_sdk_impl
