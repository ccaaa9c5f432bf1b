/*
 * Builds the time stamp and the id of a request as plain text, from the clock, the account and the
 * SDK's own state.
 */
#include "derivuz/kyt_sdk/uic/backend/request_id.h"

#include <time.h>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"

namespace kyt_sdk_impl {

std::string get_event_time() {
  const time_t now = QOL_OS::gettimeofday().seconds();
  tm local{};
  localtime_r(&now, &local);
  char text[32];
  // strftime() returns the length without the NUL, here 15 for a year of four digits.
  return std::string(text, strftime(text, sizeof(text), "%Y%m%d-%H%M%S", &local));
}

std::string gen_request_id(const AccountRecord& account, uint32_t seq) {
  constexpr size_t kLongestId = 126;
  std::string id = KytSdkSelfSvcInfo::instance().local_ip_text();
  for (const std::string& part :
       {std::string(account.account_id_.account_), std::to_string(seq), get_event_time(),
        std::to_string(KytSdkFramework::get_game_id()), std::to_string(account.world_id_)}) {
    (id += '-') += part;
  }
  // The cut takes from the end, so a long account costs the world and the game first.
  return id.substr(0, kLongestId);
}

}  // namespace kyt_sdk_impl
