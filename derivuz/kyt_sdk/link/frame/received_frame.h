// Frames that arrive from a proxy. Anybody may have made their bytes, so all lengths in a frame are
// checked once, when it comes in. The account at its end is checked only when the frame is taken
// apart: a bad account costs this one frame, and not the connection.
//
//   uint32_t length = 0;
//   while (preprocess_recv_frame(unread, &length) == 0 && length > 0) {
//     push(unread.data());  // a LightFrameHead, in host order
//     unread = unread.subspan(length);
//   }
//   ...
//   Comm_App_Frame* frame = unpack_light_frame(*head, &account);
#pragma once

#include <cstdint>
#include <span>

#include "commlib/comm/protocol/account.ksb.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"

namespace kyt_sdk_impl {

// Checks the frame at the start of `unread`, and converts its heads to host order. `frame_len` is 0
// if the frame hasn't arrived whole yet. Returns 0, kFrameLengthInvalid, kAppLengthInvalid or
// kExtensionInvalid. After a failure nobody can tell where the next frame begins.
int32_t preprocess_recv_frame(std::span<uint8_t> unread, uint32_t* frame_len);

namespace KytSdkLightFrameHelper {

// Takes a checked frame apart, in place. Returns the app frame, or null if its account can't be
// read. `account` gets the player whom the account tail names, or, without a tail, the extension.
// It is empty if neither names one.
Comm_App_Frame* unpack_light_frame(LightFrameHead& head, AccountRecord* account);

}  // namespace KytSdkLightFrameHelper
}  // namespace kyt_sdk_impl
