// The account tail of a frame. Behind the frame's data stand the packed account of the player whom
// the frame concerns, and the length of this account in four bytes. Comm_App_Frame::kAccountTail
// marks a frame that has a tail. These functions neither look at this option nor change it.
#pragma once

#include <cstddef>
#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/account.ksb.h"

// Appends the tail. `capacity` is the size of the frame's block, from the frame's start. Returns 0,
// or why the account can't be packed, such as -1 if there is no room for the whole tail. After a
// failure the frame has its old length.
int32_t append_account_tail(Comm_App_Frame& frame, size_t capacity, const AccountRecord& account);

// Unpacks the account and shortens the frame by the tail. Sets `*announced_length` to the length in
// the tail. Returns 0, kAccountLengthInvalid if this length can't be right, or why the account
// can't be unpacked. After a failure, the frame is shortened only by the four bytes of the length,
// or not at all if it has no four bytes of data.
int32_t remove_account_tail(Comm_App_Frame& frame, AccountRecord* account,
                            uint32_t* announced_length);
