// A client's session goes to the backend on two occasions, in records that are nearly the same:
// as a report, and with the question how the player stands in safe mode.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"

namespace kyt_sdk_impl {

// `given` is the game's record. An address or a session that is too long is cut.
template <class Request, class Given>
Request make_session_request(const Given& given) {
  static_assert(sizeof(Request::session_) == sizeof(given.session));
  static_assert(sizeof(Request::reserved_) == sizeof(given.reserved));
  Request request{};
  request.room_id_ = static_cast<uint16_t>(given.account.world_id_);
  QOL_LIB::bounded_strcpy(request.client_ip_, given.client_ip, sizeof(given.client_ip) - 1);
  request.session_len_ = std::min(uint32_t{given.session_len}, uint32_t{sizeof(given.session)});
  memcpy(request.session_, given.session, request.session_len_);
  memcpy(request.reserved_, given.reserved, sizeof(given.reserved));
  return request;
}

}  // namespace kyt_sdk_impl
