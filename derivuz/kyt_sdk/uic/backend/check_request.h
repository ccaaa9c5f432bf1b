// What the requests for the check of a text and of a picture have in common.
//
//   UicCheckReq& request = begin_check_request({.account = account, .seq = seq, ...});
//   request.busi_data_.pic_cnt_ = 1;
//   ...
//   send_pkg_to_backend(command, &account, request, kCheckService, {kBusiProxy, 0});
#pragma once

#include <cstdint>
#include <span>

#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/comm/services_id.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"

namespace kyt_sdk_impl {

// The service that judges texts.
inline constexpr ServicesId kCheckService(2014, 0);

// What `rsp_type_` says.
inline constexpr uint32_t kAnswerAwaited = 3;
inline constexpr uint32_t kNoAnswerAwaited = 1;

// What `check_type_` says when the role's name goes out as it came.
inline constexpr uint32_t kRoleNameNotConverted = 100;

struct CheckSubject {
  const AccountRecord& account;
  uint32_t seq;
  const char* request_id;
  uint32_t scene_id;
  uint32_t role_level;
  std::span<const char> role_name;  // in the game's encoding: up to its NUL, if it has one
};

// The calling thread's own request, good until it begins another: with its head, its sender and its
// callback package, and with nothing to check yet. Who adds an item sets all of the item's members.
// The sender's area, version, system and picture and the extra data are empty.
UicCheckReq& begin_check_request(const CheckSubject& subject);

}  // namespace kyt_sdk_impl
