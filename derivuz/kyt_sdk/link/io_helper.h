// KytSdkIOHelper: the front of the link, where frames go in and come out. Any thread sends; the
// proc loop receives.
//
//   KytSdkIOHelper::send_data({.command = commands::kPunishResult, .receiver = {5500, 0},
//                              .proxy = {kDataProxy, 0}, .account = &account}, record);
//
// Features send through backend_sending.h, which knows the services behind the proxies.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/link/frame/frame_packing.h"

namespace kyt_sdk_impl::KytSdkIOHelper {

constexpr uint32_t kMaxPlainBytes = 65419;

// Packs one frame on the caller's thread and puts it into the send pipe. 0, a result of
// pack_light_frame or of KytSdkBusMgr::push_send_bus; then nothing is sent.
int32_t send_data(const FrameHeading& heading, const AppData& data);

// The same for plain bytes: kBadArgument for none, or for more than kMaxPlainBytes.
int32_t send_data(const FrameHeading& heading, const void* data, uint32_t length);

// The next frame from the backend, inside `buffer`, and the player that it names. Null when
// there is none; `result` says why: kBadArgument for a buffer of less than 65536 bytes,
// kReceivePipeEmpty, kReceivedFrameInvalid.
Comm_App_Frame* get_recv_appframe(void* buffer, uint32_t size, AccountRecord* account,
                                  int32_t* result);

// Counts a frame, and whether it is too much for this second: for the anti-cheat data of games
// with the mobile protection product, of which the library itself sends none. Any other command
// passes uncounted.
bool overload_protect_for_vaj_yufsdk(uint32_t command, uint32_t frame_length);

}  // namespace kyt_sdk_impl::KytSdkIOHelper
