#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"

#include <algorithm>
#include <array>
#include <set>
#include <span>
#include <string_view>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/so_decorator.h"

namespace kyt_sdk_impl::KytSdkSoMgr {
namespace {

using Outcome = KytSdkSoDecorator::Outcome;

// In the order of their ids.
constexpr std::array<std::string_view, 4> kNames = {"uic", "pbc", "light_feature", "uidc"};
constexpr int32_t kUnknownName = -2;

using Modules = std::array<KytSdkSoDecorator, kNames.size()>;

Modules& modules() {
  static auto* const all =
      new Modules{// threads of the game may still ask at exit
                  {KytSdkSoDecorator(kTextCheckModule), KytSdkSoDecorator(kPbcModule),
                   KytSdkSoDecorator(kLightFeatureModule), KytSdkSoDecorator(kUserProfileModule)}};
  return *all;
}

KytSdkSoDecorator& module_of(KytSdkModuleId id) { return modules()[id - 1]; }

KytSdkSoDecorator* module_named(std::string_view name) {
  const auto found = std::ranges::find(kNames, name);
  return found == kNames.end() ? nullptr : &modules()[found - kNames.begin()];
}

KytSdkSoDecorator::Files files_of(const SoItem& entry) {
  return {KytSdkFileUtility::get_file_full_name(entry.so_file_name_),
          KytSdkFileUtility::get_file_full_name(entry.cfg_file_name_)};
}

Outcome init_so(KytSdkSoDecorator* module, const SoItem& entry) {
  if (!module) {
    SDK_LOG(kLogError, "invalid so id: %d", kUnknownName);
    return {kModuleIdInvalid};
  }
  const auto files = files_of(entry);
  const Outcome outcome = module->load_and_init_so(files);
  if (outcome.result != 0) {
    SDK_LOG(kLogError, "fail to load so, so path: %s, ret: %d", files.so_path.c_str(),
            outcome.result);
    SDK_LOG(kLogError, "fail to init so id: %d, name: %s, ret: %d", module->id(),
            entry.so_file_name_, outcome.result);
    count(KytSdkStatId::kModuleInitFailed, module->id());
  } else if (module->is_activated()) {
    SDK_LOG(kLogInfo, "init so(%d) succ, so path: %s, so cfg path: %s", module->id(),
            files.so_path.c_str(), files.cfg_path.c_str());
    SDK_LOG(kLogDebug, "succ init so id: %d, name: %s", module->id(), entry.so_file_name_);
  }
  return outcome;
}

Outcome update_so(KytSdkSoDecorator& module, const SoItem& entry) {
  const Outcome outcome = module.load_and_init_so(files_of(entry));
  if (outcome.result != 0) {
    SDK_LOG(kLogError, "fail to update so id: %d, name: %s, ret: %d", module.id(),
            entry.so_file_name_, outcome.result);
    count(KytSdkStatId::kModuleUpdateFailed, module.id());
    return {kModuleNotUpdated, outcome.try_again};
  }
  if (!outcome.try_again)
    SDK_LOG(kLogDebug, "succ update so id: %d, name: %s", module.id(), entry.so_file_name_);
  return outcome;
}

Outcome unload_so(KytSdkSoDecorator& module) {
  const Outcome outcome = module.unload();
  if (outcome.result != 0) {
    SDK_LOG(kLogError, "fail to unload so id: %d, ret: %d", module.id(), outcome.result);
    count(KytSdkStatId::kModuleUnloadFailed, module.id());
  } else if (!outcome.try_again) {
    SDK_LOG(kLogDebug, "succ unload so id: %d", module.id());
  }
  return outcome;
}

}  // namespace

bool reload() {
  const auto settings = config();
  const SoConfig& list = settings->so_config_;
  const size_t entries = std::min<size_t>(list.cnt_, std::size(list.so_list_));
  bool try_again = false;
  std::set<const KytSdkSoDecorator*> in_use;
  for (const SoItem& entry : std::span(list.so_list_, entries)) {
    if (!entry.is_use_) {
      SDK_LOG(kLogInfo, "so named: %s is closed", entry.name_);
      continue;
    }
    KytSdkSoDecorator* const module = module_named(entry.name_);
    const bool is_there = module && module->is_activated();
    try_again |= (is_there ? update_so(*module, entry) : init_so(module, entry)).try_again;
    in_use.insert(module);
  }
  for (KytSdkSoDecorator& module : modules())
    if (module.is_activated() && !in_use.contains(&module))
      try_again |= unload_so(module).try_again;
  return !try_again;
}

void finish() {
  for (KytSdkSoDecorator& module : modules()) module.finish();
}

Answer proc_init(KytSdkModuleId module, void* argument) {
  return module_of(module).plugin_init(argument);
}

Answer proc_client_msg(KytSdkModuleId module, void* message) {
  return module_of(module).on_client_msg(message);
}

Answer proc_server_msg(KytSdkModuleId module, const ServerMsgFrame& message) {
  static_assert(sizeof(kytsdk_so::FrameHead) == sizeof(Comm_App_Frame));
  return module_of(module).on_server_msg(
      {reinterpret_cast<const kytsdk_so::FrameHead*>(message.frame),
       reinterpret_cast<const KytSdkAccount*>(message.account)});
}

Answer proc_finish(KytSdkModuleId module) { return module_of(module).finish(); }

}  // namespace kyt_sdk_impl::KytSdkSoMgr
