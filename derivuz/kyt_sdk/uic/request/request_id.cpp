#include "derivuz/kyt_sdk/uic/request/request_id.h"

#include <time.h>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/uic/request/field_writer.h"

namespace kyt_sdk_impl {
namespace {

// To make the text of a time is slow and takes a lock of the C library. So each thread keeps the
// texts that it made last.
struct HereAndNow {
  time_t second = -1;
  uint32_t address = 0;
  char time_text[32] = {};
  char address_text[16] = {};
};

const HereAndNow& here_and_now() {
  thread_local HereAndNow kept;
  const time_t now = QOL_OS::gettimeofday().seconds();
  const auto& self = KytSdkSelfSvcInfo::instance();
  const uint32_t address = self.local_ip();
  if (now == kept.second && address == kept.address) return kept;
  tm local{};
  localtime_r(&now, &local);
  strftime(kept.time_text, sizeof(kept.time_text), "%Y%m%d-%H%M%S", &local);
  QOL_LIB::bounded_strcpy(kept.address_text, self.local_ip_text().c_str());
  kept.second = now;
  kept.address = address;
  return kept;
}

}  // namespace

const char* get_event_time() { return here_and_now().time_text; }

void gen_request_id(const AccountRecord& account, uint32_t seq, char (&id)[128]) {
  constexpr size_t kLongestId = 126;  // by the protocol, though the field has room for one more
  const HereAndNow& now = here_and_now();
  FieldWriter({id, kLongestId + 1})
      << now.address_text << "-" << account.account_id_.account_ << "-" << seq << "-"
      << now.time_text << "-" << KytSdkFramework::get_game_id() << "-" << account.world_id_;
}

}  // namespace kyt_sdk_impl
