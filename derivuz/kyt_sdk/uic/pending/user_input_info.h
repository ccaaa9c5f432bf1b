// A text, or up to ten, that waits for its verdict: what the verdict needs of the game's input.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/uic/pending/pending_list.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl {

// One text of a multi-text input, in the library's own memory. Behind each part stand three NULs:
// two in the string, and the string's own. The settings may change to UTF-16 while a text waits,
// and among three NULs there is a whole unit of 0, wherever the units begin.
struct UicBatchTextItem {
  // Parts that are too long are cut, behind a whole character.
  explicit UicBatchTextItem(const KytSdkUicMultiTextItem& item);

  size_t size() const {
    return text_.size() + title_.size() + introduction_.size() + extra_data_.size();
  }

  std::string text_;
  std::string title_;
  std::string introduction_;
  std::string extra_data_;
  uint32_t scene_id_;
  uint32_t language_;
};

// The texts of the caller's array: ten at most.
std::vector<UicBatchTextItem> copy_multi_text(const KytSdkUicInputInfo& input);

// A text while it is judged and masked, with its end in any encoding.
struct TextInWork {
  static constexpr size_t kRoom = sizeof(KytSdkUicInputInfo::msg_);

  explicit TextInWork(const std::string& text);
  alignas(char16_t) char bytes[kRoom + 2];
};

struct UicUserInputInfo : PendingEntry {
  // Takes the place of the input that it was before.
  void assign(const KytSdkUicInputInfo& input, UicCallbackType type);
  void retire() noexcept override;

  // The sum of all its texts.
  size_t bytes() const;

  // Everything but the verdict and its text. It refers to this object.
  KytSdkUicResultInfo result_info() const;

  UicCallbackType uic_callback_type_ = UicCallbackType::kText;
  bool answered_ = false;  // the game has heard of it
  uint32_t door_level_ = 0;
  uint32_t language_ = 0;
  uint32_t msg_len_ = 0;
  QOL_Time_Value msg_add_time_;  // wall clock
  std::string msg_;              // never masked here: a verdict may have to be made a second time
  std::string callback_data_;
  std::vector<UicBatchTextItem> texts_;  // of a multi-text input

  // Only the log and the bills show these.
  std::string head_pic_url_;
  std::string reserve_buf_;
  uint32_t msg_scene_ = 0;
  uint32_t code_ = 0;
  char req_id_[128] = {};
};

}  // namespace kyt_sdk_impl
