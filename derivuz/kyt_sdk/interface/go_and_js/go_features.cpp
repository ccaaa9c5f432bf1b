// The functions for tickets, light features and the event log that a game in Go calls
// (include/kyt_sdk/host_languages.h).
#include <atomic>

#include "derivuz/kyt_sdk/interface/features/by_module/light_feature.h"
#include "derivuz/kyt_sdk/interface/features/reports/event_log.h"
#include "derivuz/kyt_sdk/interface/go_and_js/go_game.h"
#include "include/kyt_sdk/ticket.h"

using namespace kyt_sdk_impl;

namespace {

// Tickets go through a kept table, while light features and the event log are called as plain
// functions, so that a flag is enough to remember their start. Each feature has to be started
// before its other function works; until then that one returns kHostCallFailed. Lengths passed by
// pointer go in as the size of the caller's buffer and come back as the length used.
constinit KeptTable<KytSdkTicketInterf> tickets{"ticket interf", "ticket interface"};
std::atomic<bool> has_light_features{false};
std::atomic<bool> has_event_log{false};

}  // namespace

int32_t go_kytsdk_get_ticket_interf() { return tickets.keep(kyt_sdk_get_ticket_interf(nullptr)); }

int32_t go_kytsdk_get_ticket(KYT_SDK_GO_PLAYER, uint32_t* ticket_len, char* ticket) {
  const KytSdkTicketInterf* const table = tickets.get();
  if (!table) return kHostCallFailed;
  if (!ticket_len || !ticket) return kInvalidCall;

  const KytSdkAccount player = GO_PLAYER_ACCOUNT;
  // Made in a local ticket first, so that its length can be compared with the caller's buffer
  // before anything is copied.
  YufSdkTicket made;
  int32_t result = table->get_ticket(&player, &made);
  // The length includes the terminating NUL: a text of 300 characters needs a buffer of 301, and
  // with 300 the call fails.
  if (result == 0 && made.ticket_len > *ticket_len) result = kInvalidCall;
  if (result != 0) {
    // Clears the whole buffer, so it has to come before *ticket_len, which still holds the size,
    // is set to 0.
    memset(ticket, 0, *ticket_len);
    *ticket_len = 0;
    return result;
  }
  // While tickets are closed, the result is 0 and the length is 0 too. Nothing is copied then, so
  // the caller has to go by the length.
  memcpy(ticket, made.ticket, made.ticket_len);
  *ticket_len = made.ticket_len;
  return 0;
}

int32_t go_kytsdk_init_light_feature_interf() {
  if (has_light_features) return 0;
  if (const int32_t result = kyt_sdk_light_feature_init(); result != 0) {
    SDK_LOG(kLogError, "light_feature init fail, ret: %d", result);
    return kHostCallFailed;
  }
  // Set only after success, so a failed start can be tried again, while a repeated one returns 0
  // at once.
  has_light_features = true;
  return 0;
}

int32_t go_kytsdk_get_user_light_feature(KYT_SDK_GO_PLAYER, const char* client_version,
                                         const void* ext_data, uint32_t ext_data_len,
                                         char* feature_name, uint32_t* name_len, void* feature_data,
                                         uint32_t* data_len, uint32_t* data_crc) {
  if (!has_light_features) {
    SDK_LOG_LIMITED(kLogError, "go light feature interf never init");
    return kHostCallFailed;
  }
  if (!name_len || !data_len || !data_crc) {
    SDK_LOG_LIMITED(kLogError, "get null args");
    return kInvalidCall;
  }
  KytSdkUserExtData extension;
  if (!fill_extension(ext_data, ext_data_len, &extension)) return kInvalidCall;

  const KytSdkLightFeatureUserInfo user = {GO_PLAYER_ACCOUNT, client_version, &extension};
  LightFeatureBuf feature = {.reserved = {},
                             .feature_name = feature_name,
                             .name_len = *name_len,
                             .feature_data = static_cast<uint8_t*>(feature_data),
                             .data_len = *data_len,
                             .data_crc = 0};
  // On failure, the caller's lengths and checksum stay as they were, and the library's own result
  // is replaced by kHostCallFailed.
  if (kyt_sdk_get_user_light_feature(&user, &feature) != 0) return kHostCallFailed;
  *name_len = feature.name_len;
  *data_len = feature.data_len;
  *data_crc = feature.data_crc;
  return 0;
}

int32_t go_kytsdk_init_wlax_interf() {
  if (has_event_log) return 0;
  // The table is only tested for null and not kept, since events go through kyt_sdk_send_wlax().
  if (!kyt_sdk_get_wlax_interf(nullptr)) {
    SDK_LOG(kLogError, "fail to init wlax interface");
    return kHostCallFailed;
  }
  has_event_log = true;
  return 0;
}

int32_t go_kytsdk_send_wlax(KYT_SDK_GO_PLAYER, const char* log_name, const char* log_buf,
                            const void* ext_data, uint32_t ext_data_len) {
  if (!has_event_log) {
    SDK_LOG_LIMITED(kLogError, "go wlax interf never init");
    return kHostCallFailed;
  }
  KytSdkUserExtData extension;
  if (!fill_extension(ext_data, ext_data_len, &extension)) return kInvalidCall;
  const WlaxEventInfo event = {GO_PLAYER_ACCOUNT, log_name, log_buf, &extension};
  // Unlike with light features, the library's result reaches the game unchanged.
  return kyt_sdk_send_wlax(&event);
}
