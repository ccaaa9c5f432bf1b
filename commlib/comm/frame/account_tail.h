// The account tail: behind the data of a frame stand the packed account of the player
// whom it concerns, and its length. The option Comm_App_Frame::kAccountTail says so.
#pragma once

#include <cstddef>
#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/account.ksb.h"

// `capacity` is the room from the frame's start. 0 or the account's pack result, where
// the frame keeps its length: -1 when there is no room for the whole tail.
int32_t append_account_tail(Comm_App_Frame& frame, size_t capacity, const AccountRecord& account);

// Takes the tail off the frame. 0, kAccountLengthInvalid, or the account's unpack result; a tail
// that fails leaves the frame without its last four bytes, the length.
int32_t remove_account_tail(Comm_App_Frame& frame, AccountRecord* account,
                            uint32_t* announced_length);
