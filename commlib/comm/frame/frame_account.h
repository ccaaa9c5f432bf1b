// CommFrameAcountParser packs and unpacks the account tail (account_tail.h) of frames between
// servers. Both functions look at the frame's options first. If the frame or the account is null,
// they do nothing and return 0.
#pragma once

#include <cstddef>
#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/account.ksb.h"

namespace CommFrameAcountParser {

// Appends the account if the options announce one. `room` is the size of the frame's block, from
// the frame's start. Returns 0, kTooLong if 108 bytes or less are free behind the frame, or why the
// account can't be packed.
int32_t pack_account_to_frame(Comm_App_Frame* frame, size_t room, const AccountRecord* account);

// Takes the account off the frame, or makes it empty if the options announce none. The options stay
// as they are, so a second call would take data for an account. Returns 0, kAccountLengthInvalid if
// the account's length doesn't fit the frame, or why the account can't be unpacked. In spite of its
// name, kTooLong means that the frame is too short for an account.
int32_t unpack_account_from_frame(Comm_App_Frame* frame, AccountRecord* account);

}  // namespace CommFrameAcountParser
