#include "include/kyt_sdk/pbc.h"

#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/testing/game_with_modules.h"

namespace kyt_sdk_impl {
namespace {

const std::vector<ModuleEntry> kExample = {{"pbc", "pbc.so"}};

template <class Head>
struct KYT_SDK_PACKED Record {
  Head head;
  char data[6] = "hello";
};

Record<KytSdkPbcProtoData> proto_data() { return {{GameWithModules::kAnn, 1, 5}}; }
Record<KytSdkPbcPlaintextLog> log_line() { return {{GameWithModules::kAnn, 42, 3, 5}}; }

TEST(ExampleModules, TakePbcData) {
  play({{"pbc.so", built_module("pbc")}}, kExample, [](GameWithModules& game) {
    const KytSdkPbcInterf* const pbc = kyt_sdk_get_pbc_interf(nullptr);
    auto data = proto_data();
    data.head.account.game_id_ = 0;
    EXPECT_EQ(pbc->trans_proto_data(&data.head), 0);
    constexpr uint32_t kOfExample = 7000002;  // the command that the example module uses
    const WireMessage sent = game.at_backend(kOfExample);
    EXPECT_EQ(sent.body, "hello");
    EXPECT_EQ(sent.player, (WirePlayer{"Ann", 6, 1, game.kGameId, 5, 0, 6}));

    auto log = log_line();
    EXPECT_EQ(pbc->trans_planttext_log(&log.head), 0);
    EXPECT_TRUE(game.has_billed("|42|1234|0|0|pbc log|hello||||3||"));

    data.head.data_len = 0;
    EXPECT_EQ(pbc->trans_proto_data(&data.head), 2) << "the module refuses";
  });
}

TEST(Pbc, DropsWhatNoModuleTakes) {
  play({}, {}, [](GameWithModules& game) {
    const KytSdkPbcInitInfo unused = {};
    const KytSdkPbcInterf* const pbc = kyt_sdk_get_la_fps_interf(&unused);
    EXPECT_EQ(pbc, kyt_sdk_get_pbc_interf(nullptr));
    EXPECT_EQ(pbc->trans_proto_data(nullptr), 1);
    EXPECT_EQ(pbc->trans_planttext_log(nullptr), 1);

    const struct {
      uint32_t closed;
      uint64_t data_dropped;
      uint64_t logs_dropped;
    } kCases[] = {{0, 1, 1}, {kInterfacePbcData, 0, 1}, {kInterfacePbcLog, 1, 0}};
    for (const auto& c : kCases) {
      game.change({}, "<base_config_><close_interf_value_>" + std::to_string(c.closed) +
                          "</close_interf_value_></base_config_>");
      const uint64_t before = game.counted(KytSdkStatId::kPbcDataDropped);
      auto data = proto_data();
      EXPECT_EQ(pbc->trans_proto_data(&data.head), 0);
      EXPECT_EQ(game.counted(KytSdkStatId::kPbcDataDropped) - before, c.data_dropped);
      auto log = log_line();
      EXPECT_EQ(pbc->trans_planttext_log(&log.head), 0);
      EXPECT_EQ(game.counted(KytSdkStatId::kPbcDataDropped) - before,
                c.data_dropped + c.logs_dropped);
    }
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
