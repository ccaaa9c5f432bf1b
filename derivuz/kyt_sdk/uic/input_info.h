// What goes into the text check. The interfaces build these records from what games pass.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"
#include "include/kyt_sdk/text_check.h"

namespace kyt_sdk_impl {

class SyncCheckResultHandler;

inline constexpr uint32_t kMostTexts = 10;  // that one input may hold

// A door level that asks for no verdict: the text is only reported to the backend.
inline constexpr uint32_t kReportOnlyDoorLevel = 1023;

// A text to check, or up to ten, and who wrote it. All texts end with a NUL and are in
// the game's encoding; the lengths count bytes, or 16-bit units of UTF-16, up to there.
struct KytSdkUicInputInfo {
  AccountRecord account_ = {};  // with the player's world, channel and role
  uint32_t area_id_ = 0;
  uint32_t role_level_ = 0;
  uint32_t role_name_len_ = 0;
  char role_name_[1024] = {};
  char head_pic_url_[1024] = {};

  uint32_t msg_len_ = 0;  // 0 when the text's end alone tells its length
  alignas(char16_t) char msg_[2048] = {};
  uint32_t door_level_ = 0;
  uint32_t msg_scene_ = 0;
  uint32_t language_ = 0;

  // Comes back with the verdict. May hold any bytes.
  uint32_t callback_data_len_ = 0;
  char callback_data_[1024 + 1] = {};

  // Travels to the backend.
  uint32_t reserve_buf_len_ = 0;
  char reserve_buf_[4095] = {};

  // The caller's array: it is read during the call only.
  uint32_t multi_text_cnt_ = 0;
  const KytSdkUicMultiTextItem* multi_text_array_ = nullptr;

  // Gets the verdict of a synchronous check, during the call.
  SyncCheckResultHandler* result_handler_ = nullptr;
};

// The name of a player, checked at once.
struct KytSdkUicNameCheckInfo {
  char* msg_ = nullptr;  // the caller's text, masked in place if asked to
  uint32_t msg_len_ = 0;
  uint32_t door_level_ = 0;
  uint8_t if_replace_ = 0;

  // The verdict: 0 clean, else dirty; and the level of the word found.
  uint32_t msg_result_flag_ = 0;
  uint32_t dirty_level_ = 0;
};

// Whether texts can be judged by a vocabulary yet.
struct UicPluginReadyInfo {
  uint32_t not_ready = 0;
  char reason[256] = {};
};

}  // namespace kyt_sdk_impl
