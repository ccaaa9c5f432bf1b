// KytSdkPluginMgr knows the plugins and which of them the game uses.
//
//   if (IKytSdkPlugin* plugin = manager.get_active_plugin(id)) plugin->on_client_msg(message);
//
// A plugin registers when the library is loaded and becomes active when the game asks for
// its feature. Any thread may ask for one at any time: plugins are never destroyed.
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

  // Whether all registered plugins have an id of their own: 0, kPluginIdInvalid,
  // kPluginIdRepeated, or kPluginNotRegistered when there are none.
  int32_t check_plugins();

  // 0, kPluginIdInvalid, kPluginNotRegistered or kPluginInitFailed. To activate a plugin
  // again calls its init() again.
  int32_t activate_plugin(uint32_t id, IKytSdkPlugin::Callback callback, void* argument);

  // Null for an id whose plugin is not active, or that is none.
  IKytSdkPlugin* get_active_plugin(int32_t id);

  // These call every active plugin. proc() does so only as often as the configuration says.
  void proc(QOL_Time_Value now);
  void reload();

  // The same. None can be activated afterwards, and one whose activation is under way is stopped
  // again.
  void stop();

  // Forgets all plugins.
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

  std::mutex mutex_;  // guards who is registered
  std::array<IKytSdkPlugin*, kLargestId + 1> registered_{};
  uint32_t registered_count_ = 0;
  std::vector<uint32_t> invalid_ids_;
  std::vector<uint32_t> repeated_ids_;
};

}  // namespace kyt_sdk_impl
