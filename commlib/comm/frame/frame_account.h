// CommFrameAcountParser: the account tail of frames that may be far longer than those of
// one connection. Both do nothing without a frame or an account.
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/account.ksb.h"

namespace CommFrameAcountParser {

// Appends the account to a frame whose options announce one. 0, kTooLong, or the account's
// pack result.
int32_t pack_account_to_frame(Comm_App_Frame* frame, const AccountRecord* account);

// Takes the account off the frame; it is empty when the options announce none. 0, kTooLong for a
// frame too short to hold one, kAccountLengthInvalid for a length that does not fit the frame, or
// the account's unpack result.
int32_t unpack_account_from_frame(Comm_App_Frame* frame, AccountRecord* account);

}  // namespace CommFrameAcountParser
