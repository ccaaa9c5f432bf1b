// KytSdkUidcPlugin fetches players' profiles from the backend. It also asks its processing module
// to which category a text belongs, according to the player's profile.
//
// A request waits in a table until its reply comes or its time is over. Then the plugin's
// callback() gets one UidcUserProfileResult. No lock is held during the callback.
#pragma once

#include <cstdint>
#include <string_view>
#include <variant>

#include "derivuz/kyt_sdk/plugins/by_module/module_plugin.h"
#include "derivuz/kyt_sdk/uic/pending/callback_data.h"
#include "derivuz/kyt_sdk/uic/pending/pending_table.h"
#include "include/kyt_sdk/module.h"
#include "include/kyt_sdk/user_profile.h"

namespace kyt_sdk_impl {

struct CategoryQuestion {
  kytsdk_so::UidcCheckCategoryReq request;
  uint8_t category = 0;  // the answer
};

using UidcPluginMsg = std::variant<UidcGetUserProfileReq, CategoryQuestion>;

class KytSdkUidcPlugin final : public ModulePlugin {
 public:
  static constexpr KytSdkPluginId kId = KytSdkPluginId::kUserProfile;
  using Message = UidcPluginMsg;

  static KytSdkUidcPlugin& instance();

  // Returns 0, 1 for a null message, or -1 if the plugin isn't active, the table is full or the
  // request can't be sent. A request that can't be sent stays in the table, so the callback is
  // called at its time-out.
  int32_t on_client_msg(void* message) override;
  int32_t on_server_msg(const ServerMsgFrame& message) override;
  void proc() override;
  int32_t stop() override;  // forgets all requests that wait

 private:
  struct PendingProfile : PendingEntry {
    CallbackData callback_data_;
  };

  KytSdkUidcPlugin() : ModulePlugin(kId, kUserProfileModule) {}

  int32_t get_user_profile(const UidcGetUserProfileReq& request);
  int32_t on_recv_user_profile(const Comm_App_Frame& frame, const AccountRecord& account);
  void tell_game(const AccountRecord& account, std::string_view data,
                 const PendingProfile& request);

  PendingTable<PendingProfile> pending_;
};

}  // namespace kyt_sdk_impl
