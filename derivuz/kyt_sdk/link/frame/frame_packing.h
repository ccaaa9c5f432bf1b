// How frames for the backend are built, whatever they carry.
//
//   const FrameHeading heading = {.command = commands::kPunishResult, .receiver = {5500, 0},
//                                 .proxy = {kDataProxy, 0}, .account = &account};
//   pack_light_frame(buffer, heading, record);
//
// Nothing here keeps a state: each call writes only into the buffer that it is given.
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
  uint32_t uin = 0;  // 0: made of the account, so that a player keeps to one connection
  uint32_t app_id = KytSdkSelfSvcInfo::instance().game_id();
  ServicesId receiver = {};
  ServicesId proxy = {};
  uint32_t backfill_transaction_id = 0;  // of the request that this frame answers
  uint32_t options = 0;
  const AccountRecord* account = nullptr;  // travels with the frame when there is one
};

namespace KytSdkLightFrameHelper {

// A whole light frame, in host order. 0, kBadArgument for a buffer that is too short for
// plain bytes or for the heads, kEncodeFailed, or what pack_account_to_frame gives.
int32_t pack_light_frame(std::span<uint8_t> buffer, const FrameHeading& heading,
                         const AppData& data);

// An app frame alone, to stand inside another message. It keeps the proxy's id and takes
// the uin as it is. The frame has room for Comm_App_Frame::kMaxAppData.
int32_t pack_app_frame_without_account(Comm_App_Frame* frame, const FrameHeading& heading,
                                       const AppData& data);

// The heads alone. The light head is made of an app head whose length is final.
void pack_app_frame_head(Comm_App_Frame& frame, const FrameHeading& heading);
void pack_light_frame_head(LightFrameHead& head, const Comm_App_Frame& frame);

}  // namespace KytSdkLightFrameHelper
}  // namespace kyt_sdk_impl
