#include "derivuz/kyt_sdk/interface/text_check/to_game/routes.h"

#include <gtest/gtest.h>

#include <string>

namespace kyt_sdk_impl {
namespace {

std::string called;  // the names of the callbacks that have got a verdict

constexpr int32_t kFromGame = 100;  // the library itself never returns this

// Gives the library a callback that adds its name to `called`.
template <auto& callback, char name>
void give() {
  callback.function = [](const auto*) -> int32_t {
    called += name;
    return kFromGame;
  };
}

struct Case {
  const char* version;
  const VerdictRoutes& routes;
  // The names of the callbacks for four kinds of verdict: on a text, on its category, on several
  // texts, and topic by topic. '-' means that no callback gets it.
  const char* called;
  int32_t result_without_callback = 2;
};

const Case kCases[] = {
    {"text and multi text", derivuz_uic_common_callback, "t-m-"},
    {"2", formbgame_uic_plugin_callback_v2, "222-"},
    {"3", formbgame_uic_plugin_callback_v3, "3-m-"},
    {"3 ex", formbgame_uic_plugin_callback_v3_ex, "x-m-"},
    {"vsp mbgame", formbgame_uic_plugin_vsp_callback, "fcm-"},
    {"ext", fordorvek_uic_plugin_callback, "eee-"},
    {"vsp", fordorvek_uic_plugin_vsp_callback, "vC--"},
    {"4", uic_plugin_callback_v4, "4447"},
    {"5 ex", uic_plugin_callback_v5_ex, "---5", 1},
};

constexpr UicCallbackType kTypes[] = {UicCallbackType::kText, UicCallbackType::kCategory,
                                      UicCallbackType::kMultiText, UicCallbackType::kIsolated};

int32_t bring_verdict(UicCallbackType type) {
  const KytSdkUicResultInfo info = {};
  const auto isolated = std::make_unique<UicIpIsolateResult>();
  isolated->account = isolated->request_id = isolated->callback_data = "";
  KytSdkUicCallbackInfo verdict;
  verdict.callback_type = type;
  if (type == UicCallbackType::kIsolated) {
    verdict.isolate_result = isolated.get();
  } else {
    verdict.result_info = &info;
  }
  return uic_plugin_comm_callback(&verdict);
}

class TextCheckRoutes : public testing::Test {
 protected:
  ~TextCheckRoutes() override {
    uic_callback = nullptr;
    game_callback::multi_text.function = nullptr;
    game_callback::batch_multi_text.function = nullptr;
  }
};

TEST_F(TextCheckRoutes, LeadToTheCallbacksOfTheVersion) {
  using namespace game_callback;
  give<text, 't'>();
  give<multi_text, 'm'>();
  give<chat_v2, '2'>();
  give<chat_v3, '3'>();
  give<chat_v3_ex, 'x'>();
  give<formbgame_input, 'f'>();
  give<formbgame_category, 'c'>();
  give<ext_input, 'e'>();
  give<vsp_input, 'v'>();
  give<vsp_category, 'C'>();
  give<chat_v4, '4'>();
  give<text_v4, '7'>();
  give<text_v5_ex, '5'>();
  for (const Case& c : kCases) {
    uic_callback = &c.routes;
    called.clear();
    for (const UicCallbackType type : kTypes) {
      const int32_t result = bring_verdict(type);
      if (result == kFromGame) continue;
      called += '-';
      EXPECT_EQ(result, c.result_without_callback) << c.version;
    }
    EXPECT_EQ(called, c.called) << c.version;
  }
}

TEST_F(TextCheckRoutes, EndWhereTheGameGaveNoCallback) {
  uic_callback = &formbgame_uic_plugin_callback_v3;
  game_callback::multi_text.function = nullptr;
  EXPECT_EQ(bring_verdict(UicCallbackType::kMultiText), 2);

  // Several texts may also have come through the server API.
  uic_callback = &derivuz_uic_common_callback;
  EXPECT_EQ(bring_verdict(UicCallbackType::kMultiText), 2);
  give<game_callback::batch_multi_text, 'b'>();
  EXPECT_EQ(bring_verdict(UicCallbackType::kMultiText), 3) << "since the callback's result isn't 0";
  EXPECT_EQ(called.back(), 'b');

  uic_callback = nullptr;
  EXPECT_EQ(bring_verdict(UicCallbackType::kText), 3);
  EXPECT_EQ(uic_plugin_comm_callback(nullptr), 1);
}

}  // namespace
}  // namespace kyt_sdk_impl
