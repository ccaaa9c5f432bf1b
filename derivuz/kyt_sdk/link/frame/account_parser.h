// The account tail of a frame names the player whom the frame concerns. It stands behind the app
// frame's data.
#pragma once

#include <cstddef>
#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl::KytSdkFrameAcountParser {

// Appends the account if the frame's options announce one. `room` is the size of the buffer, from
// the frame's start on. Returns 0, kAppLengthInvalid, kNoRoomForAccount, or the result of packing
// the account.
int32_t pack_account_to_frame(Comm_App_Frame& frame, size_t room, const AccountRecord* account);

// Reads the account and removes it from the frame. Returns 0, kFrameTooShortForAccount,
// kBadArgument if the account would reach into the frame's head, or kAccountInvalid.
int32_t unpack_account_from_frame(Comm_App_Frame& frame, AccountRecord* account);

}  // namespace kyt_sdk_impl::KytSdkFrameAcountParser
