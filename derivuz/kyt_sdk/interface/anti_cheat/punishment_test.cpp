#include "derivuz/kyt_sdk/interface/anti_cheat/punishment.h"

#include <gtest/gtest.h>

#include <string>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

std::string punished;
int32_t game_answer = 0;

int32_t punish(const KytSdkPunishInfo* order) {
  punished = std::string(order->account.account_) + " mode " + std::to_string(order->punish_mode) +
             " time " + std::to_string(order->punish_time) + " " +
             std::string(order->punish_reason, order->punish_reason_len);
  return game_answer;
}

std::string level(uint32_t number) {
  return {reinterpret_cast<const char*>(&number), sizeof(number)};
}

// Does what the plugin does with a notice: calls the callback that the activation has given it.
int32_t notify(UserNotice& notice) {
  return KytSdkUserControlPlugin::instance().callback()(&notice);
}

TEST(Punishment, ReachesTheGame) {
  in_fresh_process([] {
    const KytSdkPunishInitInfo callbacks = {punish};
    const KytSdkPunishInitInfo none = {nullptr};
    KytSdkUserControlPlugin::instance();  // registers the plugin
    EXPECT_EQ(kyt_sdk_init_punish_inf(nullptr), kInvalidCall);
    EXPECT_EQ(kyt_sdk_init_punish_inf(&none), kInvalidCall);
    KytSdkFramework::set_init_succ(false);
    EXPECT_EQ(kyt_sdk_init_punish_inf(&callbacks), kCallFailed) << "the library doesn't run";
    KytSdkFramework::set_init_succ(true);
    EXPECT_EQ(kyt_sdk_init_punish_inf(&callbacks), 0);

    constexpr uint32_t kExact = 2 << 16;
    const struct {
      const char* what;
      uint32_t mode;
      std::string info;
      int32_t game_answer;
      int32_t result;
      const char* punished;
    } kCases[] = {
        {"a mode", 5, "", 0, 0, "Ann mode 5 time 60 bad"},
        {"an exact mode", kExact | 5, "", 0, 0, "Ann mode 5 time 60 bad"},
        {"the highest level", 21, level(100), 0, 0, "Ann mode 21 time 60 bad"},
        {"a level too high", 21, level(101), 0, kInvalidCall, ""},
        {"half a level", 21, level(100).substr(0, 2), 0, kInvalidCall, ""},
        {"the game fails", 5, "", 9, kCallFailed, "Ann mode 5 time 60 bad"},
    };
    for (const auto& c : kCases) {
      SCOPED_TRACE(c.what);
      PunishNotice notice = {};
      notice.type = UserNotice::kPunish;
      strcpy(notice.account.account_id_.account_, "Ann");
      notice.punish_mode = c.mode;
      notice.punish_time = 60;
      notice.punish_reason_len = 3;
      notice.punish_reason = reinterpret_cast<const uint8_t*>("bad");
      notice.punish_info_len = static_cast<uint32_t>(c.info.size());
      notice.punish_info = reinterpret_cast<const uint8_t*>(c.info.data());
      punished.clear();
      game_answer = c.game_answer;
      EXPECT_EQ(notify(notice), c.result);
      EXPECT_EQ(punished, c.punished);
    }

    DataNotice data = {};
    data.type = UserNotice::kData;
    EXPECT_EQ(notify(data), kNoGameFunction);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
