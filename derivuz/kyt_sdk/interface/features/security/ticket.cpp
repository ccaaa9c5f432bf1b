#include "derivuz/kyt_sdk/interface/features/security/ticket.h"

#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_calls.h"
#include "derivuz/kyt_sdk/plugins/ticket/ticket_plugin.h"

namespace kyt_sdk_impl {
namespace {

int32_t kyt_sdk_get_ticket(const KytSdkAccount* player, YufSdkTicket* ticket) {
  if (!player || !ticket) return kInvalidCall;
  const int32_t result = at_edge_or(kPluginRefused, [&] {
    const AccountRecord account = KytSdkAccountAdapter::from_public(*player);
    return get_ticket(KytSdkAccountAdapter::set_account_u32_types(account), ticket);
  });
  if (result != 0) *ticket = {};
  return result;
}

}  // namespace

int32_t init_ticket() {
  static FeatureActivation activation("init_plugins fail, ret: ");
  const int32_t result = activation.activate({{KytSdkPluginId::kTicket}});
  if (result == 0) SDK_LOG(kLogInfo, "[CheckPoint], init yuf ticket successful");
  return result;
}

int32_t get_ticket(const YufSdkAccount& player, YufSdkTicket* ticket) {
  *ticket = {};
  if (KytSdkFramework::if_the_interface_closed(kInterfaceTicket)) return 0;
  const AccountRecord account = KytSdkAccountAdapter::set_server_account(player);
  SDK_LOG_PLAYER(kLogDebug, account, "recv yuf ticket req");
  TicketPluginMsg request = {account, *ticket};
  const int32_t result = KytSdkFramework::ask<KytSdkTicketPlugin>(request);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "on_client_msg fail, ret: %d", result);
    return kPluginRefused;
  }
  SDK_LOG_PLAYER(kLogInfo, account, "[CheckPoint], get ticket: %u", ticket->ticket_len);
  KytSdkIntegrateCheckTool::on_yuf_sdk_server_get_ticket(player, *ticket);
  return 0;
}

}  // namespace kyt_sdk_impl

const KytSdkTicketInterf* kyt_sdk_get_ticket_interf(const void*) {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkTicketInterf table = {kyt_sdk_get_ticket};
  return at_edge([] { return init_ticket() == 0 ? &table : nullptr; });
}
