// What the requests for the check of a text and of a picture have in common.
//
//   UicCheckReq& request = begin_check_request({.account = account, .seq = seq, ...});
//   request.busi_data_.text_cnt_ = 1;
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

// What `check_type_` says if the role's name could not be converted, and goes out as the game gave
// it.
inline constexpr uint32_t kRoleNameNotConverted = 100;

struct CheckSubject {
  const AccountRecord& account;
  uint32_t seq;
  const char* request_id;
  uint32_t scene_id;
  uint32_t role_level;
  std::span<const char> role_name;  // in the game's encoding: up to its NUL, if it has one
};

// Returns a request that has its head, its sender and its callback package, but nothing to check
// yet. It belongs to the calling thread, and is good until the thread begins another one. Add an
// item, and set all of the item's members: they still hold those of an earlier request. The
// sender's area, version, system and picture are empty, and so is the extra data.
UicCheckReq& begin_check_request(const CheckSubject& subject);

}  // namespace kyt_sdk_impl
