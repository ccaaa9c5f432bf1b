// The game's threads activate and use plugins while another thread releases the library.
//
// Using a plugin takes no lock: plugins are never destroyed, and a plugin that was stopped
// meanwhile still returns a result.
//
// A plugin that is activated during a release doesn't stay active. stop() first clears the list of
// registered plugins, and then stops the active ones. An activation that marks its plugin as active
// before the list is cleared has it stopped by stop(). A later activation finds the list empty, and
// stops the plugin itself.
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"

#include <string>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl {
namespace {

// Returns "21|25|" for 21 and 25.
std::string list_text(const std::vector<uint32_t>& ids) {
  std::string text;
  for (const uint32_t id : ids) text += std::to_string(id) + "|";
  return text;
}

}  // namespace

IKytSdkPlugin::IKytSdkPlugin(KytSdkPluginId id) : id_(id) {
  KytSdkPluginMgr::instance().register_plugin(this);
}

KytSdkPluginMgr& KytSdkPluginMgr::instance() {
  static auto* const manager = new KytSdkPluginMgr;  // the game's threads may still ask at exit
  return *manager;
}

void KytSdkPluginMgr::register_plugin(IKytSdkPlugin* plugin) {
  if (!plugin) {
    SDK_LOG(kLogError, "registered plugin is NULL");
    return;
  }
  const auto id = static_cast<uint32_t>(plugin->id());
  const std::lock_guard guard(mutex_);
  if (!is_valid(id)) {
    invalid_ids_.push_back(id);
  } else if (registered_[id]) {
    repeated_ids_.push_back(id);
  } else {
    registered_[id] = plugin;
    ++registered_count_;
  }
}

int32_t KytSdkPluginMgr::check_plugins() {
  const std::lock_guard guard(mutex_);
  if (!invalid_ids_.empty()) {
    SDK_LOG(kLogError, "the invalid plugin ids are %s", list_text(invalid_ids_).c_str());
    return kPluginIdInvalid;
  }
  if (!repeated_ids_.empty()) {
    SDK_LOG(kLogError, "the repeated plugin ids are %s", list_text(repeated_ids_).c_str());
    return kPluginIdRepeated;
  }
  if (registered_count_ == 0) {
    SDK_LOG(kLogError, "no plugin registered");
    return kPluginNotRegistered;
  }
  SDK_LOG(kLogInfo, "the count of registered plugins is: %u", registered_count_);
  return 0;
}

int32_t KytSdkPluginMgr::activate_plugin(uint32_t id, IKytSdkPlugin::Callback callback,
                                         void* argument) {
  if (!is_valid(id)) {
    SDK_LOG(kLogError, "try to activate invalid plugin %d", id);
    return kPluginIdInvalid;
  }
  IKytSdkPlugin* const plugin = registered_plugin(id);
  if (!plugin) {
    SDK_LOG(kLogError, "try to activate not registered plugin %d", id);
    return kPluginNotRegistered;
  }
  if (active_[id]) SDK_LOG(kLogInfo, "plugin %d already actived before", id);

  plugin->set_callback(callback);
  if (const int32_t result = plugin->init(argument); result != 0) {
    SDK_LOG_LIMITED(kLogError, "plugin %d init failed, ret: %d", id, result);
    return kPluginInitFailed;
  }
  if (!mark_active(id)) {
    SDK_LOG(kLogError, "plugin %d has started while the library was released", id);
    plugin->stop();  // KytSdkPluginMgr::stop() may have come before init()
    return kPluginNotRegistered;
  }
  SDK_LOG(kLogDebug, "succ activate plugin: %d, the 'first' is %p", id, static_cast<void*>(plugin));
  return 0;
}

IKytSdkPlugin* KytSdkPluginMgr::registered_plugin(uint32_t id) {
  const std::lock_guard guard(mutex_);
  return registered_[id];
}

// Returns false once stop() has begun.
bool KytSdkPluginMgr::mark_active(uint32_t id) {
  const std::lock_guard guard(mutex_);
  if (!registered_[id]) return false;
  active_[id] = registered_[id];
  return true;
}

IKytSdkPlugin* KytSdkPluginMgr::get_active_plugin(int32_t id) {
  if (!is_valid(id)) {
    SDK_LOG_LIMITED(kLogError, "try to get invalid plugin id: %d", id);
    return nullptr;
  }
  IKytSdkPlugin* const plugin = active_[id];
  if (!plugin) SDK_LOG_LIMITED(kLogError, "the plugin id: %d is not activated", id);
  return plugin;
}

void KytSdkPluginMgr::proc(QOL_Time_Value now) {
  const uint32_t interval = KytSdkFramework::get_plugin_proc_interval();
  if (interval == 0) return;
  // If the clock was set back, the plugins don't wait until it has caught up.
  if (now >= last_proc_ && (now - last_proc_).to_msec() < interval) return;
  last_proc_ = now;
  for_each_active([](IKytSdkPlugin& plugin) {
    SDK_LOG_BARE_LIMITED(kLogInfo, "now the plugin is driving the proc");
    guarded([&] { plugin.proc(); });  // after an exception, the next plugin still gets its turn
  });
}

void KytSdkPluginMgr::reload() {
  for (uint32_t id = 1; id <= kLargestId; ++id) {
    if (IKytSdkPlugin* const plugin = active_[id]) {
      plugin->update_conf();
    } else if (registered_plugin(id)) {
      SDK_LOG(kLogInfo, "skip no-active plugin(%d) when reload", id);
    }
  }
}

void KytSdkPluginMgr::stop() {
  {
    const std::lock_guard guard(mutex_);
    registered_.fill(nullptr);  // from here on, an activation stops its plugin itself
  }
  for_each_active([](IKytSdkPlugin& plugin) {
    guarded([&] { plugin.stop(); });
    SDK_LOG(kLogDebug, "succ stop plugin id: %d, the 'first' is %p", static_cast<int>(plugin.id()),
            static_cast<void*>(&plugin));
  });
}

void KytSdkPluginMgr::finish() {
  const std::lock_guard guard(mutex_);
  for (auto& slot : active_) {
    if (IKytSdkPlugin* const plugin = slot.exchange(nullptr)) {
      SDK_LOG(kLogDebug, "succ deactivate plugin id: %d, the 'first' is %p",
              static_cast<int>(plugin->id()), static_cast<void*>(plugin));
    }
  }
  registered_.fill(nullptr);
  registered_count_ = 0;
  invalid_ids_.clear();
  repeated_ids_.clear();
}

}  // namespace kyt_sdk_impl
