#include "derivuz/kyt_sdk/link/frame/route_uin.h"

#include <charconv>
#include <cstring>
#include <string_view>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/random.h"

namespace kyt_sdk_impl {
namespace {

// Makes a number of the text "account|type|game". The backend makes the same number, so a character
// above 127 must count as a negative one, as it does there.
class RouteHash {
 public:
  void add(std::string_view text) {
    for (const char c : text) hash_ = hash_ * 131 + static_cast<uint32_t>(static_cast<int8_t>(c));
  }
  void add(uint32_t number) {
    char digits[10];
    add(std::string_view(digits, std::to_chars(digits, digits + sizeof(digits), number).ptr));
  }
  uint32_t value() const { return hash_; }

 private:
  uint32_t hash_ = 0;
};

}  // namespace

uint32_t route_uin(const AccountRecord& account) {
  const AccountId& id = account.account_id_;
  if (id.account_[0] == '\0') {
    const uint32_t uin = kyt_sdk_random();
    SDK_LOG_PLAYER(kLogDebug, account, "recv empty account, get random route uin: %u", uin);
    return uin;
  }
  RouteHash hash;
  hash.add(std::string_view(id.account_, strnlen(id.account_, sizeof(id.account_))));
  hash.add("|");
  hash.add(id.account_type_);
  hash.add("|");
  hash.add(account.game_id_);
  return hash.value();
}

}  // namespace kyt_sdk_impl
