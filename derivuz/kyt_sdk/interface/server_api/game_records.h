// What the functions of the server API share. They convert the game's records to those of the other
// interfaces, and keep the game's callbacks.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <forward_list>
#include <string>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl {

// The result of a function whose record is missing or wrong.
inline constexpr int32_t kBadRecord = -1;

// Returns pointers to the texts in a record's arrays, for functions that expect a NUL behind each
// text. A text that fills its array has no NUL, so it is copied. No text is cut here. The pointers
// are good as long as this object and the record live.
class TextsWithNul {
 public:
  template <size_t size>
  const char* operator()(const char (&array)[size]) {
    return memchr(array, '\0', size) ? array : copies_.emplace_front(array, size).c_str();
  }

 private:
  std::forward_list<std::string> copies_;
};

// Converts a player from the server API's record to that of the other interfaces.
inline KytSdkAccount account_of(const YufSdkAccount& player, uint32_t channel_id = 0,
                                uint32_t role_id = 0) {
  KytSdkAccount account =
      KytSdkAccountAdapter::to_public(KytSdkAccountAdapter::set_server_account(player));
  account.channel_id_ = channel_id;
  account.role_id_ = role_id;
  return account;
}

// Converts a player back to the server API's record.
inline YufSdkAccount server_account_of(const KytSdkAccount& player) {
  return KytSdkAccountAdapter::set_account_u32_types(KytSdkAccountAdapter::from_public(player));
}

// Converts the members that session reports and safe-mode requests have in common. All other
// members of the result are 0.
template <class Session, class Given>
Session session_of(const Given& given) {
  Session session = {};
  session.account = account_of(given.account);
  QOL_LIB::bounded_strcpy(session.client_ip, given.client_ip);
  session.session_len = std::min<uint32_t>(uint32_t{given.session_len}, sizeof(session.session));
  memcpy(session.session, given.session, session.session_len);
  std::ranges::copy(text_in(given.reserved), session.reserved);
  return session;
}

// Keeps the callback, unless an earlier one was kept. Returns whether it was kept.
template <class Callback>
bool keep_first(std::atomic<Callback>& kept, Callback callback) {
  Callback none = nullptr;
  return kept.compare_exchange_strong(none, callback);
}

}  // namespace kyt_sdk_impl
