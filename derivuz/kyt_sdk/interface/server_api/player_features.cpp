// The features of include/kyt_sdk/server_api.h that need no callback: events, sessions, the light
// feature and tickets.
#include <cstring>
#include <string>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/features/by_module/light_feature.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/interface/features/reports/event_log.h"
#include "derivuz/kyt_sdk/interface/features/reports/game_session.h"
#include "derivuz/kyt_sdk/interface/features/security/ticket.h"
#include "derivuz/kyt_sdk/interface/server_api/game_records.h"

using namespace kyt_sdk_impl;

namespace {

// The response must be all zeros: the module writes the feature's name and data into it.
int32_t ask_for_light_feature(const YufSdkAccount& player, const YufSdkLightFeatureRequest& request,
                              YufSdkLightFeatureResponse* response) {
  constexpr size_t kDataRoom = sizeof(response->feature_data);
  const std::string client_version(text_in(request.client_version));
  const KytSdkLightFeatureUserInfo user = {account_of(player), client_version.c_str(), nullptr};
  LightFeatureBuf feature = {.reserved = {},
                             .feature_name = response->feature_name,
                             .name_len = sizeof(response->feature_name) - 1,
                             .feature_data = response->feature_data,
                             .data_len = kDataRoom - 1,  // as modules have always been told
                             .data_crc = 0};
  if (const int32_t result = kyt_sdk_get_user_light_feature(&user, &feature, kDataRoom)) {
    SDK_LOG_LIMITED(kLogError, "fail to get light feature, ret; %d", result);
    return result;
  }
  response->feature_data_len = feature.data_len;
  response->feature_data_crc = feature.data_crc;
  return 0;
}

}  // namespace

int32_t __yuf_sdk_server_init_game_event() {
  return at_edge([] { return kyt_sdk_wlax_init(); });
}

int32_t __yuf_sdk_server_report_game_event(const YufSdkGameEvent* event) {
  if (!event) return kBadRecord;
  return at_edge([&] {
    return report_game_event(KytSdkAccountAdapter::set_server_account(event->account),
                             text_in(event->log_name), text_in(event->log_buf));
  });
}

int32_t __yuf_sdk_server_init_game_session() {
  return at_edge([] { return yuf_sdk_game_session_init(); });
}

int32_t __yuf_sdk_server_report_game_session(const YufSdkGameSessionInfo* session) {
  if (!session) return yuf_sdk_report_session(nullptr);  // which logs the mistake and returns 1
  GameSessionInfo report = session_of<GameSessionInfo>(*session);
  report.trigger_type = session->trigger_type;
  return yuf_sdk_report_session(&report);
}

int32_t __yuf_sdk_server_init_light_feature() { return kyt_sdk_light_feature_init(); }

int32_t __yuf_sdk_server_get_light_feature(const YufSdkAccount* player,
                                           const YufSdkLightFeatureRequest* request,
                                           YufSdkLightFeatureResponse* response) {
  if (!player || !request || !response) return kBadRecord;
  memset(response, 0, sizeof(*response));
  const int32_t result =
      at_edge([&] { return ask_for_light_feature(*player, *request, response); });
  if (result != 0) memset(response, 0, sizeof(*response));
  return result;
}

int32_t __yuf_sdk_server_init_ticket() {
  return at_edge([] { return init_ticket(); });
}

int32_t __yuf_sdk_server_get_ticket(const YufSdkAccount* player, YufSdkTicket* ticket) {
  if (!player || !ticket) return kBadRecord;
  *ticket = {};
  return at_edge_or(kPluginRefused, [&] { return get_ticket(*player, ticket); });
}

int32_t __wezo_sdk_server_init_ticket() { return __yuf_sdk_server_init_ticket(); }

int32_t __wezo_sdk_server_get_ticket(const YufSdkAccount* player, YufSdkTicket* ticket) {
  return __yuf_sdk_server_get_ticket(player, ticket);
}
