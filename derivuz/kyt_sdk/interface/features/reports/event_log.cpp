/*
 * Passes events, each a name and a line of text, to the plugin that sends them to the backend.
 * Events of a game come through the table and those of the server API through report_game_event;
 * both end in `report`, under different commands. Texts that are too long are refused on the first
 * way, and handed on whole for the plugin to cut on the second. The plugin must be active before
 * either: the getter sees to that for games, and other callers use kyt_sdk_wlax_init.
 */
#include "derivuz/kyt_sdk/interface/features/reports/event_log.h"

#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/reports/wlax_plugin.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

int32_t report(WlaxPluginMsg event) {
  // Printed with explicit lengths, because a string_view needn't end in a NUL.
  SDK_LOG_PLAYER(kLogDebug, event.account, "[CheckPoint], recv log name: %.*s, log buf: %.*s",
                 TEXT_ARGUMENTS(event.name), TEXT_ARGUMENTS(event.line));
  const int32_t result = KytSdkFramework::ask<KytSdkWlaxPlugin>(event);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, event.account, "fail to report wlax data, ret: %d", result);
  return kCallFailed;
}

}  // namespace

int32_t kyt_sdk_wlax_init(const void* init_data) {
  static FeatureActivation activation;
  const int32_t result = activation.activate({{KytSdkPluginId::kEventLog}});
  if (result == 0) SDK_LOG(kLogInfo, "init wlax plugin successful, init_data=%p", init_data);
  return result;
}

int32_t kyt_sdk_send_wlax(const WlaxEventInfo* event) {
  return at_edge([&]() -> int32_t {
    if (!event) {
      SDK_LOG_LIMITED(kLogError, "wlax info is NULL");
      return kInvalidCall;
    }
    const AccountRecord account = KytSdkAccountAdapter::from_public(event->account);
    // Must come before the views below, since making a string_view from a null pointer is
    // undefined.
    if (!event->log_name || !event->log_buf) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account, "invalid args, log_name=%p, log_buf=%p",
                             static_cast<const void*>(event->log_name),
                             static_cast<const void*>(event->log_buf));
      return kInvalidCall;
    }
    // Both errors below name the size of the backend's array, which also holds a NUL.
    const std::string_view name = event->log_name;
    // 64 characters pass and 65 are refused. `name` views a whole C string, so its data can be
    // printed with %s.
    if (name.size() > WlaxPluginMsg::kLongestName) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account, "too long log name: %s(%zu), max len: %zu",
                             name.data(), name.size(), WlaxPluginMsg::kLongestName + 1);
      return kInvalidCall;
    }
    const std::string_view line = event->log_buf;
    if (line.size() > WlaxPluginMsg::kLongestLine) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account, "too long log buf len: %zu, max len: %zu",
                             line.size(), WlaxPluginMsg::kLongestLine + 1);
      return kInvalidCall;
    }
    return report({commands::kEvent, account, name, line});
  });
}

int32_t report_game_event(const AccountRecord& account, std::string_view name,
                          std::string_view line) {
  // No check of the lengths here. The plugin sees the whole name, and counts the event by it even
  // when it sends only the first 64 characters.
  return report({commands::kServerApiEvent, account, name, line});
}

}  // namespace kyt_sdk_impl

const KytSdkWlaxInterf* kyt_sdk_get_wlax_interf(const void* unused) {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkWlaxInterf table = {kyt_sdk_send_wlax};
  // The lambda supplies the argument, as table_after calls its function without any.
  return table_after([&] { return kyt_sdk_wlax_init(unused); }, table, "wlax init fail, ret: ");
}
