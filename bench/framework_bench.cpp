// What the proc loop costs the game: a pass with nothing to do, and the way of a frame from the
// receive pipe to its plugin, beside a loop that only takes frames out of the pipe.
#include <benchmark/benchmark.h>

#include <memory>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"
#include "derivuz/kyt_sdk/framework/proc/server_msg_handler.h"
#include "derivuz/kyt_sdk/link/frame/frame_packing.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace {

using namespace kyt_sdk_impl;

struct CountingPlugin : IKytSdkPlugin {
  CountingPlugin() : IKytSdkPlugin(KytSdkPluginId::kDataQuery) {}
  int32_t init(void*) override { return 0; }
  int32_t on_client_msg(void*) override { return 0; }
  int32_t on_server_msg(const ServerMsgFrame&) override {
    ++frames;
    return 0;
  }
  int32_t finish() override { return 0; }

  int64_t frames = 0;
};

// Makes a library that runs with one plugin and without a link.
CountingPlugin& running_plugin() {
  static CountingPlugin* const plugin = [] {
    auto* const made = new CountingPlugin;
    KytSdkBusMgr::instance().init();
    KytSdkPluginMgr::instance().activate_plugin(static_cast<uint32_t>(KytSdkPluginId::kDataQuery),
                                                nullptr, nullptr);
    KytSdkFramework::set_init_succ(true);
    return made;
  }();
  return *plugin;
}

// Returns a message of 512 bytes about a player, in the form in which the I/O thread puts it into
// the receive pipe.
const void* answer() {
  static const auto frame = [] {
    auto buffer = std::make_unique<uint8_t[]>(kLongestFrame);
    AccountRecord account;
    account.construct();
    strcpy(account.account_id_.account_, "0123456789abcdef");
    const uint8_t body[512] = {};
    const FrameHeading heading = {.command = commands::kDataQueryReply, .account = &account};
    KytSdkLightFrameHelper::pack_light_frame({buffer.get(), kLongestFrame}, heading,
                                             std::span<const uint8_t>(body));
    return buffer;
  }();
  return frame.get();
}

void pass_with_nothing_to_do(benchmark::State& state) {
  running_plugin();
  for (auto _ : state) KytSdkFramework::proc_with_lock();
}

constexpr int kBatch = 1000;

void frames_to_a_plugin(benchmark::State& state) {
  const CountingPlugin& plugin = running_plugin();
  const int64_t before = plugin.frames;
  for (auto _ : state) {
    for (int i = 0; i < kBatch; ++i) KytSdkBusMgr::instance().push_recv_bus(answer());
    while (KytSdkServerMsgHandler::instance().proc_received_server_msg() == 0) {
    }
  }
  state.SetItemsProcessed(plugin.frames - before);
}

void frames_through_the_bare_pipe(benchmark::State& state) {
  running_plugin();
  const auto buffer = std::make_unique<uint8_t[]>(kLongestFrame);
  int64_t frames = 0;
  for (auto _ : state) {
    for (int i = 0; i < kBatch; ++i) KytSdkBusMgr::instance().push_recv_bus(answer());
    while (KytSdkBusMgr::instance().pop_recv_bus(buffer.get()) == 0) ++frames;
  }
  state.SetItemsProcessed(frames);
}

BENCHMARK(pass_with_nothing_to_do);
BENCHMARK(frames_to_a_plugin);
BENCHMARK(frames_through_the_bare_pipe);

}  // namespace
