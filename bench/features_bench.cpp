// Events of 200 characters that go through the game's table, beside the same number of bytes handed
// directly to the link. And what a pass costs in the plugins for pictures and for profiles while
// they have nothing to do.
#include <benchmark/benchmark.h>

#include <string>

#include "bench/link_rig.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/plugins/queries/uidc_plugin.h"
#include "derivuz/kyt_sdk/plugins/reports/wlax_plugin.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/event_log.ksb.h"
#include "derivuz/kyt_sdk/uic/picture/picture_check_plugin.h"
#include "include/kyt_sdk/event_log.h"

namespace {

using namespace kyt_sdk_impl;
using namespace link_rig;

const std::string kLine(200, 'e');

void send_event_to_table(const AccountRecord& account) {
  static const KytSdkWlaxInterf* const events = [] {
    KytSdkWlaxPlugin::instance();
    KytSdkFramework::set_init_succ(true);
    return kyt_sdk_get_wlax_interf(nullptr);
  }();
  const WlaxEventInfo event = {KytSdkAccountAdapter::to_public(account), "trade", kLine.c_str(),
                               nullptr};
  while (events->send_wlax(&event) != 0) wait_for_room();
}

void send_as_much_to_link(const AccountRecord& account) {
  // A text in a record has its length in front and a NUL behind it.
  constexpr size_t kEventBytes = sizeof(uint32_t) + sizeof("trade") + sizeof(uint32_t) + 200 + 1 +
                                 sizeof(WlaxLogRecord::reserverd_);
  const Packet bytes{};
  const FrameHeading heading{.command = commands::kEvent,
                             .receiver = {5500, 0},
                             .proxy = {kDataProxy, 0},
                             .account = &account};
  while (KytSdkIOHelper::send_data(heading, bytes.data(), kEventBytes) != 0) wait_for_room();
}

void send_events(benchmark::State& state) {
  compare_rates(state, {{"library", send_event_to_table}, {"link", send_as_much_to_link}});
}
BENCHMARK(send_events)->Arg(1)->Arg(8)->Iterations(50)->UseRealTime();

void idle_pass_of_pictures_and_profiles(benchmark::State& state) {
  IKytSdkPlugin* const plugins[] = {&KytSdkUicPictureCheckPlugin::instance(),
                                    &KytSdkUidcPlugin::instance()};
  for (auto _ : state)
    for (IKytSdkPlugin* plugin : plugins) plugin->proc();
}
BENCHMARK(idle_pass_of_pictures_and_profiles);

}  // namespace
