// The starts of the server API, each in a process of its own.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_calls.h"
#include "derivuz/kyt_sdk/plugins/testing/packets.h"
#include "include/kyt_sdk/server_api.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/files/temp_root.h"
#include "testing/network/fixed_resolver.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

constexpr YufSdkServerAuthInfo kGame = {1234, "token"};
constexpr YufSdkServerDeploymentInfo kPlace = {300, 1000};

// Runs the body in a process of its own, with a backend for tests that has the host names of
// kPlace.
template <class Body>
void with_backend(Body body) {
  const TempRoot root;
  in_fresh_process([&] {
    KytSdkFramework::set_init_succ(false);
    StandInBackend backend;
    const ProxyDomains& hosts =
        KytSdkEnvironmentControler::find_domain_by_region(kPlace.region, kPlace.distributor)
            ->domains;
    const FixedResolver names(
        {{hosts.data_proxy_domain_, {backend.ip()}}, {hosts.busi_proxy_domain_, {backend.ip()}}});
    body(backend);
    EXPECT_EQ(__yuf_sdk_server_deinit(), 0);
  });
}

uint64_t passes() { return KytSdkReporter::instance().value(KytSdkStatId::kProcCalls, 1234); }

TEST(ServerStart, FindsTheBackendOfItsRegion) {
  with_backend([](StandInBackend& backend) {
    const auto game = std::make_unique<YufSdkServerAuthInfo>(kGame);
    memset(game->auth_token, 't', sizeof(game->auth_token));
    EXPECT_EQ(__yuf_sdk_server_init(game.get(), &kPlace), 0);
    EXPECT_EQ(KytSdkFramework::get_init_interface_version(), 14u);
    EXPECT_EQ(KytSdkFramework::get_auth_token(), std::string(127, 't'));
    EXPECT_EQ(KytSdkFramework::get_deployment().region, 300u);
    EXPECT_EQ(KytSdkFramework::get_deployment().distributor, 1000u);
    EXPECT_TRUE(eventually([] { return passes() > 0; })) << "on the library's thread";

    // The first report to the integration checker tells where the server stands.
    constexpr YufSdkAccount kAtPc = {"Ann", KYT_SDK_ACCOUNT_OPENID, KYT_SDK_PLATFORM_PC, 1234, 5};
    KytSdkIntegrateCheckTool::on_yuf_sdk_server_add_player(kAtPc, "");
    EXPECT_TRUE(eventually([&] {
      return std::ranges::any_of(backend.wait_for_messages(0), [](const WireMessage& message) {
        return message.body.find(packets::u32(300) + packets::u32(1000)) != std::string::npos;
      });
    }));
  });
}

TEST(ServerStart, SaysWhyItFailed) {
  with_backend([](StandInBackend&) {
    constexpr YufSdkServerDeploymentInfo kNowhere = {300, 2};
    constexpr YufSdkServerAuthInfo kNobody = {0, "token"};
    const YufSdkServerAccessInfo access = {};
    EXPECT_EQ(__yuf_sdk_server_init(nullptr, &kPlace), -1);
    EXPECT_EQ(__yuf_sdk_server_init(&kGame, nullptr), -1);
    EXPECT_EQ(__yuf_sdk_server_init(&kGame, &kNowhere), -1);
    EXPECT_EQ(__yuf_sdk_server_init(&kNobody, &kPlace), KYT_SDK_INVALID_INIT_ARGUMENT);
    EXPECT_EQ(__yuf_sdk_server_customized_init(nullptr, &access), -1);
    EXPECT_EQ(__yuf_sdk_server_customized_init(&kGame, nullptr), -1);
    EXPECT_EQ(__yuf_sdk_server_customized_init(&kNobody, &access), KYT_SDK_INVALID_INIT_ARGUMENT);
    EXPECT_EQ(__yuf_sdk_server_extend_info(nullptr), 0);
    EXPECT_FALSE(KytSdkFramework::if_init_succ());
  });
}

TEST(ServerStart, SucceedsWithoutABackend) {
  with_backend([](StandInBackend& backend) {
    backend.stop();
    EXPECT_EQ(__yuf_sdk_server_init(&kGame, &kPlace), 0);
    EXPECT_EQ(KytSdkFramework::get_frame_init_network_status(), KYT_SDK_BACKEND_UNREACHABLE);
  });
}

TEST(ServerStart, TakesTheGamesOwnBackendAsItIsGiven) {
  with_backend([](StandInBackend&) {
    auto access = std::make_unique<YufSdkServerAccessInfo>();
    memset(access.get(), 'x', sizeof(*access));
    access->environment_type = KYT_SDK_ENVIRONMENT_TEST;
    access->network_type = KYT_SDK_NETWORK_OTHER;
    EXPECT_EQ(__yuf_sdk_server_customized_init(&kGame, access.get()), KYT_SDK_BACKEND_UNREACHABLE);
    EXPECT_EQ(KytSdkFramework::get_init_interface_version(), 15u);
    const auto& environment = KytSdkEnvironmentControler::instance();
    EXPECT_EQ(environment.environment_type(), kTestEnvironment);
    EXPECT_EQ(environment.get_proxy_domain(kBusiProxy), std::string(1023, 'x'));
  });
}

TEST(ServerStart, LeavesProcToAGameThatAsksForIt) {
  with_backend([](StandInBackend&) {
    const uint64_t before = passes();
    constexpr YufSdkServerDeploymentInfo kNowhere = {300, 2};
    EXPECT_EQ(__yuf_sdk_server_init_without_proc(&kGame, &kNowhere), -1);
    KytSdkSelfSvcInfo::instance().set_game_id(1234);
    // The game has started the library in another way.
    KytSdkFramework::set_init_succ(true);
    EXPECT_EQ(__yuf_sdk_server_proc(), 0);
    EXPECT_EQ(passes(), before);

    KytSdkFramework::set_init_succ(false);
    EXPECT_EQ(__yuf_sdk_server_init_without_proc(&kGame, &kPlace), 0);
    KytSdkCfgTask::instance().fini();  // the configuration thread would reset the counters
    EXPECT_EQ(__yuf_sdk_server_proc(), 0);
    EXPECT_EQ(passes(), before + 1);
  });
}

TEST(ServerStart, LeavesProcToAGameThatRunsAlreadyWithItsOwnBackend) {
  with_backend([](StandInBackend& backend) {
    const std::string ip = backend.ip();
    const KytSdkInitInfo game = {nullptr, 1234, "token"};
    const KytSdkProxyDomainInfo own = {ip.c_str(), ip.c_str(), nullptr, nullptr};
    ASSERT_NE(kyt_sdk_init_with_domain_and_proc_interf(&game, &own), nullptr);
    KytSdkCfgTask::instance().fini();
    const uint64_t before = passes();
    EXPECT_EQ(__yuf_sdk_server_init_without_proc(&kGame, &kPlace), 0);
    EXPECT_EQ(KytSdkFramework::get_deployment().region, 300u);
    EXPECT_EQ(KytSdkEnvironmentControler::instance().get_proxy_domain(kDataProxy), ip);
    EXPECT_EQ(__yuf_sdk_server_proc(), 0);
    EXPECT_EQ(passes(), before + 1);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
