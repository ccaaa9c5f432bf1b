// KytSdkIOHelper is the front of the link: frames for the backend go in here, and frames from the
// backend come out. Any thread may send. Only the proc loop receives.
//
//   KytSdkIOHelper::send_data({.command = commands::kPunishResult, .receiver = {5500, 0},
//                              .proxy = {kDataProxy, 0}, .account = &account}, record);
//
// Features send through backend_sending.h, which knows the services behind the proxies.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/link/frame/frame_packing.h"

namespace kyt_sdk_impl::KytSdkIOHelper {

// Packs a frame and puts it into the send pipe. Returns 0, or, if nothing is sent, a result of
// pack_light_frame() or of KytSdkBusMgr::push_send_bus().
int32_t send_data(const FrameHeading& heading, const AppData& data);

// The next function takes at most so many plain bytes. If the frame names a player, fewer fit:
// beside the longest account there is room for 65327.
constexpr uint32_t kMaxPlainBytes = 65419;

// Does the same for plain bytes. Returns kBadArgument if `data` is null or longer than
// kMaxPlainBytes.
int32_t send_data(const FrameHeading& heading, const void* data, uint32_t length);

// Takes the next frame from the backend into `buffer`, which must have 65536 bytes, and returns the
// app frame in it. `account` gets the player whom the frame names. Returns null if there is no
// frame. `result` then says why: kBadArgument, kReceivePipeEmpty, kReceivedFrameInvalid, or -1 if
// the pipes aren't open.
Comm_App_Frame* get_recv_appframe(void* buffer, uint32_t size, AccountRecord* account,
                                  int32_t* result);

// Counts a frame of anti-cheat data of the mobile protection product. Returns whether more of them
// have passed in this second than allowed (overload_protection.h). Frames with other commands
// aren't counted. So far the library doesn't call this function, and sends all such frames.
bool overload_protect_for_vaj_yufsdk(uint32_t command, uint32_t frame_length);

}  // namespace kyt_sdk_impl::KytSdkIOHelper
