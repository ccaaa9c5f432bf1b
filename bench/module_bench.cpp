// What the library adds to a call into a module that does nothing, beside the bare virtual call,
// and beside a call under the reader/writer lock that people would use instead. And what a call
// costs if there is no such module.
#include <benchmark/benchmark.h>

#include <shared_mutex>

#include "commlib/qollib/os/private_module.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/config_loading.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"
#include "include/kyt_sdk/module.h"
#include "testing/files/temp_root.h"
#include "testing/modules/module_files.h"

namespace {

using namespace kyt_sdk_impl;

// Loads the module twice: once as the library's module for pbc, and once for bare calls, which the
// library doesn't see.
kytsdk_so::KytsdkSoInf* load_empty_module() {
  const TempRoot root;
  const auto settings_before = config();
  put_in_folder({{"empty.so", built_module("empty")},
                 {"kyt_sdk_conf.xml", config_with({{"pbc", "empty.so"}})}});
  KytSdkFramework::init_conf();
  KytSdkSoMgr::reload();
  set_config(settings_before);

  static QOL_OS::PrivateModule bare;
  std::string reason;
  bare.load(KytSdkFileUtility::get_file_full_name("empty.so"), &reason);
  return reinterpret_cast<decltype(&init_so)>(bare.symbol("init_so"))();
}

kytsdk_so::KytsdkSoInf& empty_module() {
  static auto* const module = load_empty_module();
  return *module;
}

void module_call_bare(benchmark::State& state) {
  auto& module = empty_module();
  for (auto _ : state) benchmark::DoNotOptimize(module.on_client_msg(nullptr));
}

void module_call_under_shared_mutex(benchmark::State& state) {
  static std::shared_mutex mutex;
  auto& module = empty_module();
  for (auto _ : state) {
    const std::shared_lock lock(mutex, std::try_to_lock);
    benchmark::DoNotOptimize(module.on_client_msg(nullptr));
  }
}

void module_call_through_the_host(benchmark::State& state) {
  empty_module();
  if (!KytSdkSoMgr::proc_client_msg(kPbcModule, nullptr)) state.SkipWithError("no module");
  for (auto _ : state) benchmark::DoNotOptimize(KytSdkSoMgr::proc_client_msg(kPbcModule, nullptr));
}

void module_call_without_a_module(benchmark::State& state) {
  for (auto _ : state)
    benchmark::DoNotOptimize(KytSdkSoMgr::proc_client_msg(kTextCheckModule, nullptr));
}

BENCHMARK(module_call_bare)->Threads(1)->Threads(8);
BENCHMARK(module_call_under_shared_mutex)->Threads(1)->Threads(8);
BENCHMARK(module_call_through_the_host)->Threads(1)->Threads(8);
BENCHMARK(module_call_without_a_module)->Threads(1)->Threads(8);

}  // namespace
