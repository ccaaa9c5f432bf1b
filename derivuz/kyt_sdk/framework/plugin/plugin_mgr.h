// KytSdkPluginMgr knows the plugins and which of them the game uses.
//
//   if (IKytSdkPlugin* plugin = manager.get_active_plugin(id)) plugin->on_client_msg(message);
//
// A plugin registers when the library is loaded, and becomes active when the game asks for its
// feature. Any thread may get and use a plugin at any time, since plugins are never destroyed.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {

class KytSdkPluginMgr : public QOL_NON_Copyable {
 public:
  static KytSdkPluginMgr& instance();

  void register_plugin(IKytSdkPlugin* plugin);

  // Checks that each registered plugin has a valid id of its own. Returns 0, kPluginIdInvalid,
  // kPluginIdRepeated, or kPluginNotRegistered if there are no plugins.
  int32_t check_plugins();

  // Calls the plugin's init(), also when the plugin is active already. Returns 0, kPluginIdInvalid,
  // kPluginNotRegistered or kPluginInitFailed.
  int32_t activate_plugin(uint32_t id, IKytSdkPlugin::Callback callback, void* argument);

  // Returns null if the plugin is not active, or if there is none with this id.
  IKytSdkPlugin* get_active_plugin(int32_t id);

  // Calls proc() of the active plugins, but only as often as the configuration says.
  void proc(QOL_Time_Value now);

  // Calls update_conf() of the active plugins.
  void reload();

  // Stops the active plugins. Afterwards no plugin can be activated: an activation that is under
  // way fails, and stops its plugin again.
  void stop();

  // Forgets all plugins. Doesn't call their finish().
  void finish();

 private:
  static constexpr uint32_t kLargestId = 20;

  static bool is_valid(int64_t id) { return id >= 1 && id <= kLargestId; }

  IKytSdkPlugin* registered_plugin(uint32_t id);
  bool mark_active(uint32_t id);

  template <class Visit>
  void for_each_active(Visit visit) {
    for (const auto& slot : active_)
      if (IKytSdkPlugin* plugin = slot) visit(*plugin);
  }

  // The active plugins, by id; none has the id 0.
  std::array<std::atomic<IKytSdkPlugin*>, kLargestId + 1> active_{};

  QOL_Time_Value last_proc_;  // only the proc pass uses it

  std::mutex mutex_;  // guards the members below
  std::array<IKytSdkPlugin*, kLargestId + 1> registered_{};
  uint32_t registered_count_ = 0;
  std::vector<uint32_t> invalid_ids_;
  std::vector<uint32_t> repeated_ids_;
};

}  // namespace kyt_sdk_impl
