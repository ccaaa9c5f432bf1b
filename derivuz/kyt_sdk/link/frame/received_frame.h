// What arrives from a proxy. The outside decides over these bytes, so the lengths that a frame is
// made of are checked once, where it comes in. The account at its end is checked where the frame is
// taken apart: a bad one costs this frame alone.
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

// Checks the frame at the start of `unread` and turns its heads to host order. `frame_len`
// stays 0 while the frame has yet to arrive whole. Any result but 0 means that the peer
// cannot be followed any further: kFrameLengthInvalid, kAppLengthInvalid, kExtensionInvalid.
int32_t preprocess_recv_frame(std::span<uint8_t> unread, uint32_t* frame_len);

namespace KytSdkLightFrameHelper {

// Takes a checked frame apart, in place: the app frame, and the player of whom the account
// tail tells, or else the extension. The account is empty when neither does. Null when the
// account does not unpack.
Comm_App_Frame* unpack_light_frame(LightFrameHead& head, AccountRecord* account);

}  // namespace KytSdkLightFrameHelper
}  // namespace kyt_sdk_impl
