// Builds frames for the backend, whatever they carry.
//
//   const FrameHeading heading = {.command = commands::kPunishResult, .receiver = {5500, 0},
//                                 .proxy = {kDataProxy, 0}, .account = &account};
//   pack_light_frame(buffer, heading, record);
//
// Any thread may call these functions: they write only into the buffer that they are given.
#pragma once

#include <cstdint>
#include <span>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/account.ksb.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"

namespace kyt_sdk_impl {

// What a frame is about, and where it goes.
struct FrameHeading {
  uint32_t command = 0;
  uint32_t uin = 0;  // picks the connection; 0: it is made of the account
  uint32_t app_id = KytSdkSelfSvcInfo::instance().game_id();
  ServicesId receiver = {};
  ServicesId proxy = {};
  uint32_t backfill_transaction_id = 0;    // of the request that this frame answers
  const AccountRecord* account = nullptr;  // the player whom the frame concerns, if any
};

namespace KytSdkLightFrameHelper {

// Packs a whole light frame, in host order. Returns 0, kBadArgument if the buffer is too short for
// the heads or for plain bytes, kEncodeFailed, or a result of pack_account_to_frame().
int32_t pack_light_frame(std::span<uint8_t> buffer, const FrameHeading& heading,
                         const AppData& data);

// Packs an app frame that goes inside another message. It has no account tail and answers no
// request, and both the uin and the proxy's id stand in it as they are given. Behind its head,
// `frame` must have room for Comm_App_Frame::kMaxAppData bytes.
int32_t pack_app_frame_without_account(Comm_App_Frame* frame, const FrameHeading& heading,
                                       const AppData& data);

}  // namespace KytSdkLightFrameHelper
}  // namespace kyt_sdk_impl
