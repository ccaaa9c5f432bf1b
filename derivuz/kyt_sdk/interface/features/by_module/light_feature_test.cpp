#include "derivuz/kyt_sdk/interface/features/by_module/light_feature.h"

#include <cstring>
#include <memory>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/framework/testing/recording_plugin.h"
#include "derivuz/kyt_sdk/interface/testing/game_with_modules.h"
#include "include/kyt_sdk/host_languages.h"

namespace kyt_sdk_impl {
namespace {

const std::vector<ModuleEntry> kExample = {{"light_feature", "feature.so", "feature.bin"}};

Files example_files() {
  return {{"feature.so", built_module("light_feature")}, {"feature.bin", "123456789"}};
}

// The name's buffer holds no NUL before the call. It is on the heap, so that the address sanitiser
// notices a read behind its end.
struct Request {
  explicit Request(uint32_t data_room = sizeof(data)) {
    memset(name.get(), '?', 8);
    buffer = {.reserved = {},
              .feature_name = name.get(),
              .name_len = 8,
              .feature_data = data,
              .data_len = data_room,
              .data_crc = 77};
  }
  int32_t ask(const char* version = "1.2.3") {
    const KytSdkLightFeatureUserInfo user = {GameWithModules::kAnn, version, nullptr};
    return kyt_sdk_get_light_feature_interf()->get_user_light_feature(&user, &buffer);
  }
  std::string feature() const { return {data, data + buffer.data_len}; }

  std::unique_ptr<char[]> name{new char[8]};
  uint8_t data[16];
  LightFeatureBuf buffer;
};

// The bill of a request has one number, kGetFeature. The bill of a response has five: the lengths
// of the name and of the data, the data's checksum, whether there is a module, and what the module
// has returned.
TEST(ExampleModules, AnswerALightFeatureRequest) {
  play(example_files(), kExample, [](GameWithModules& game) {
    Request request;
    EXPECT_EQ(request.ask(), 0);
    EXPECT_STREQ(request.name.get(), "example");
    EXPECT_EQ(request.feature(), "123456789");
    EXPECT_EQ(+request.buffer.data_crc, 0xCBF43926);

    EXPECT_TRUE(game.has_logged("example: the feature has 9 bytes"));
    constexpr KytSdkStatId kOfExample{7000001};  // the counter that the example module uses
    EXPECT_EQ(game.counted(kOfExample, 1), 1u);
    EXPECT_TRUE(game.has_billed("|1201|1234|0|0|req light feature|1.2.3||||2||"));
    EXPECT_TRUE(game.has_billed(
        "|1202|1234|0|0|rsp light feature|example|Non-NULL data|||7|9|3421780262|1|0||"));

    put_in_folder({{"feature.bin", "newer"}});
    game.change(kExample);
    Request later;
    EXPECT_EQ(later.ask(nullptr), 0);
    EXPECT_EQ(later.feature(), "newer");
    EXPECT_TRUE(game.has_billed("|req light feature|||||2||"));
  });
}

TEST(LightFeature, FailsWhenNoModuleFillsTheBuffer) {
  play(example_files(), {}, [](GameWithModules& game) {
    Request request(4);
    const KytSdkLightFeatureUserInfo user = {};
    EXPECT_EQ(kyt_sdk_get_user_light_feature(&user, &request.buffer), 2) << "before its init";
    EXPECT_EQ(request.ask(), 2) << "no module";
    EXPECT_TRUE(game.has_billed("|rsp light feature||Non-NULL data|||8|4|77|0|0||"));
    EXPECT_EQ(kyt_sdk_get_user_light_feature(nullptr, &request.buffer), 1);
    EXPECT_EQ(kyt_sdk_get_user_light_feature(&user, nullptr), 1);

    game.change(kExample);
    EXPECT_EQ(request.ask(), 2) << "the module wants more room";
    EXPECT_TRUE(game.has_billed("|rsp light feature|????????|Non-NULL data|||8|4|77|1|1||"));
    EXPECT_EQ(Request().ask(), 0);

    kyt_sdk_release_busi_interf();
    EXPECT_EQ(Request().ask(), 2);
  });
}

TEST(LightFeature, IsEmptyWhileItIsSwitchedOff) {
  play(example_files(), kExample, [](GameWithModules& game) {
    game.change(kExample, "<base_config_><close_interf_value_>" +
                              std::to_string(kInterfaceLightFeature) +
                              "</close_interf_value_></base_config_>");
    Request request;
    EXPECT_EQ(request.ask(), 0);
    EXPECT_EQ(request.buffer.name_len | request.buffer.data_len | request.buffer.data_crc, 0u);
  });
}

// Answers as a module does that gets its lengths wrong.
struct WrongLengths : RecordingPlugin {
  WrongLengths() : RecordingPlugin(KytSdkPluginId::kLightFeature) {}

  int32_t on_client_msg(void* message) override {
    const auto& request = *static_cast<const kytsdk_so::LightFeaturePluginMsg*>(message);
    request.feature_buf->name_len = 1000;
    request.feature_buf->data_len += too_many;
    return 0;
  }

  uint32_t too_many = 0;
};

TEST(LightFeature, IsNeverLongerThanItsBuffers) {
  in_fresh_process([] {
    KytSdkFramework::set_init_succ(true);
    WrongLengths module;
    EXPECT_EQ(go_kytsdk_init_light_feature_interf(), 0);
    for (const uint32_t too_many : {0, 1}) {
      module.too_many = too_many;
      Request request;
      EXPECT_EQ(request.ask(), too_many ? -1 : 0);
      EXPECT_EQ(+request.buffer.name_len, 8u);

      uint32_t name_len = 8, data_len = 16, crc = 0;
      EXPECT_EQ(go_kytsdk_get_user_light_feature("Ann", 0, 0, 0, 0, 0, 0, nullptr, "", nullptr, 0,
                                                 request.name.get(), &name_len, request.data,
                                                 &data_len, &crc),
                too_many ? 2 : 0);
      EXPECT_EQ(name_len, 8u);
      EXPECT_EQ(data_len, 16u);
    }
  });
}

TEST(LightFeature, HasNoTableWhileItsModuleRefusesToServe) {
  play({{"a.so", probe_named("picky")}}, {{"light_feature", "a.so"}}, [](GameWithModules& game) {
    EXPECT_EQ(kyt_sdk_get_light_feature_interf(), nullptr);
    game.change({});
    EXPECT_NE(kyt_sdk_get_light_feature_interf(), nullptr);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
