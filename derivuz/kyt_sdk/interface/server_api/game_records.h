// What the functions of the server API share: how they take what a game gives.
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

// What they answer for a record that is missing or wrong.
inline constexpr int32_t kBadRecord = -1;

// Gives texts that end with a NUL, for functions that take a pointer and cut what is too long
// themselves. They are good for as long as this and the arrays live.
class EndedTexts {
 public:
  template <size_t size>
  const char* operator()(const char (&array)[size]) {
    return memchr(array, '\0', size) ? array : copies_.emplace_front(array, size).c_str();
  }

 private:
  std::forward_list<std::string> copies_;
};

// The player as the library's other functions take one.
inline KytSdkAccount account_of(const YufSdkAccount& player, uint32_t channel_id = 0,
                                uint32_t role_id = 0) {
  KytSdkAccount account =
      KytSdkAccountAdapter::to_public(KytSdkAccountAdapter::set_server_account(player));
  account.channel_id_ = channel_id;
  account.role_id_ = role_id;
  return account;
}

inline YufSdkAccount server_account_of(const KytSdkAccount& player) {
  return KytSdkAccountAdapter::set_account_u32_types(KytSdkAccountAdapter::from_public(player));
}

// What a session report and a safe-mode request have in common.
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

// Whether the callback is the first, and so was kept.
template <class Callback>
bool keep_first(std::atomic<Callback>& kept, Callback callback) {
  Callback none = nullptr;
  return kept.compare_exchange_strong(none, callback);
}

}  // namespace kyt_sdk_impl
