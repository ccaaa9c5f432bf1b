/*
 * Answers from the current configuration and the start state whether a call, a backend command or
 * a client's data is to be let through. Nothing is cached here, so a new configuration counts from
 * the next question on.
 */
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/pc_platform.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl::KytSdkFramework {

bool if_the_interface_closed(InterfaceBit bit, const Config& settings) {
  const uint32_t closed = settings.base_config_.close_interf_value_;
  if (!(closed & bit)) return false;
  SDK_LOG(kLogDebug, "closed interface type: %d, cfg value: %u", static_cast<int>(bit), closed);
  count(KytSdkStatId::kInterfaceClosed, bit);
  return true;
}

bool is_special_open_down_cmd(uint32_t command) {
  // This copy of the pointer keeps the configuration alive during the loop, even if another thread
  // replaces it.
  const auto settings = config();
  const SpecialOpenDownCmdInfo& open = settings->base_config_.special_open_down_cmd_info_;
  for (int i = 0; i < open.cmd_cnt_; ++i) {
    if (open.cmd_list_[i] == command) return true;
  }
  return false;
}

bool is_drop_mmog_data_from_hopvex(uint32_t plat_id) {
  return get_init_by_hopvex() && is_pc_platform(plat_id) && get_is_hopvex_drop_mmog_data();
}

}  // namespace kyt_sdk_impl::KytSdkFramework
