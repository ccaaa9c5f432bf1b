// The account tail of the SDK's frames: who the player is, behind the app frame's data.
#pragma once

#include <cstddef>
#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl::KytSdkFrameAcountParser {

// Appends the account when the frame's options announce one. `room` counts from the
// frame's start. 0, kAppLengthInvalid, kNoRoomForAccount or the account's pack result.
int32_t pack_account_to_frame(Comm_App_Frame& frame, size_t room, const AccountRecord* account);

// Takes it off again. 0, kTooShortForAccount, kBadArgument for a length that reaches into
// the head, or kAccountInvalid.
int32_t unpack_account_from_frame(Comm_App_Frame& frame, AccountRecord* account);

}  // namespace kyt_sdk_impl::KytSdkFrameAcountParser
