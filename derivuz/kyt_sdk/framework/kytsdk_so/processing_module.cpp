#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/so_decorator.h"

namespace kyt_sdk_impl::KytSdkSoMgr {
namespace {

// The modules' names in the settings, in the order of the ids.
constexpr std::array<std::string_view, 4> kNames = {"uic", "pbc", "light_feature", "uidc"};
constexpr int32_t kUnknownName = -2;

using Modules = std::array<KytSdkSoDecorator, kNames.size()>;

// Never destroyed, since threads of the game may still call a module at exit. They lie in static
// memory, so that a release or a failed start can end them even if the process has no memory left.
Modules& modules() {
  alignas(Modules) static std::byte room[sizeof(Modules)];
  static auto* const all = new (room)
      Modules{{KytSdkSoDecorator(kTextCheckModule), KytSdkSoDecorator(kPbcModule),
               KytSdkSoDecorator(kLightFeatureModule), KytSdkSoDecorator(kUserProfileModule)}};
  return *all;
}

KytSdkSoDecorator& module_of(KytSdkModuleId id) { return modules()[id - 1]; }

using Entries = std::span<const SoItem>;

Entries entries_of(const Config& settings) {
  const SoConfig& list = settings.so_config_;
  return {list.so_list_, list.cnt_};
}

KytSdkSoDecorator::Files files_of(const SoItem& entry) {
  return {KytSdkFileUtility::get_file_full_name(entry.so_file_name_),
          KytSdkFileUtility::get_file_full_name(entry.cfg_file_name_)};
}

void init_so(KytSdkSoDecorator& module, const SoItem& entry) {
  const auto files = files_of(entry);
  if (const int32_t result = module.load_and_init_so(files); result != 0) {
    SDK_LOG(kLogError, "fail to load so, so path: %s, ret: %d", files.so_path.c_str(), result);
    SDK_LOG(kLogError, "fail to init so id: %d, name: %s, ret: %d", module.id(),
            entry.so_file_name_, result);
    count(KytSdkStatId::kModuleInitFailed, module.id());
  } else if (module.is_activated()) {
    SDK_LOG(kLogInfo, "init so(%d) succ, so path: %s, so cfg path: %s", module.id(),
            files.so_path.c_str(), files.cfg_path.c_str());
    SDK_LOG(kLogDebug, "succ init so id: %d, name: %s", module.id(), entry.so_file_name_);
  }
}

void update_so(KytSdkSoDecorator& module, const SoItem& entry) {
  if (const int32_t result = module.load_and_init_so(files_of(entry)); result != 0) {
    SDK_LOG(kLogError, "fail to update so id: %d, name: %s, ret: %d", module.id(),
            entry.so_file_name_, result);
    count(KytSdkStatId::kModuleUpdateFailed, module.id());
  } else if (!module.is_put_off()) {
    SDK_LOG(kLogDebug, "succ update so id: %d, name: %s", module.id(), entry.so_file_name_);
  }
}

void unload_so(KytSdkSoDecorator& module) {
  if (const int32_t result = module.unload(); result != 0) {
    SDK_LOG(kLogError, "fail to unload so id: %d, ret: %d", module.id(), result);
    count(KytSdkStatId::kModuleUnloadFailed, module.id());
  } else if (!module.is_put_off()) {
    SDK_LOG(kLogDebug, "succ unload so id: %d", module.id());
  }
}

// Loads or updates the modules that the entries name, in their order, and unloads the other ones.
// All this concerns only modules for which `due` is true.
void follow(Entries entries, bool (*due)(const KytSdkSoDecorator&)) {
  std::array<bool, kNames.size()> named = {};
  for (const SoItem& entry : entries) {
    const size_t place = std::ranges::find(kNames, entry.name_) - kNames.begin();
    if (!entry.is_use_ || place == kNames.size()) continue;
    named[place] = true;
    KytSdkSoDecorator& module = modules()[place];
    if (due(module)) module.is_activated() ? update_so(module, entry) : init_so(module, entry);
  }
  for (KytSdkSoDecorator& module : modules()) {
    // For a module whose load was put off, unloading means that it is no longer awaited.
    const bool can_be_unloaded = module.is_activated() || module.is_put_off();
    if (!named[module.id() - 1] && can_be_unloaded && due(module)) unload_so(module);
  }
}

bool any(const KytSdkSoDecorator&) { return true; }

}  // namespace

void reload() {
  const auto settings = config();
  for (const SoItem& entry : entries_of(*settings)) {
    if (!entry.is_use_) {
      SDK_LOG(kLogInfo, "so named: %s is closed", entry.name_);
    } else if (std::ranges::find(kNames, entry.name_) == kNames.end()) {
      SDK_LOG(kLogError, "invalid so id: %d", kUnknownName);
    }
  }
  follow(entries_of(*settings), any);
}

void catch_up() {
  follow(entries_of(*config()),
         [](const KytSdkSoDecorator& module) { return module.is_put_off(); });
}

void unload_all() { follow({}, any); }

void finish(std::chrono::milliseconds patience) {
  for (KytSdkSoDecorator& module : modules()) module.finish(patience);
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

Answer proc_finish(KytSdkModuleId module) { return module_of(module).finish(kFinishPatience); }

}  // namespace kyt_sdk_impl::KytSdkSoMgr
