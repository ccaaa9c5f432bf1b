// The game tells the backend about a client's session in two requests: in a report, and in the
// question whether the player is in safe mode. Their records are nearly the same.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"

namespace kyt_sdk_impl {

// Makes the request from the game's record `given`. An address or a session that is too long is
// cut.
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
