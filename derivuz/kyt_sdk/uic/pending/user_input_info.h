// An input that waits for its verdict: one text, or up to ten. What the verdict needs of the game's
// input is copied here.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/uic/pending/pending_list.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl {

// How many NULs end a text in any encoding. UTF-16 needs two NULs that begin at an even place. If a
// text has an odd number of bytes, these are the second and the third one.
inline constexpr size_t kNulsAtAnyEnd = 3;

// One text of a multi-text input, copied into the library's own memory. Each part ends with
// kNulsAtAnyEnd NULs, since the settings may name another encoding while the text waits.
struct UicBatchTextItem {
  // A part that is too long is cut behind a whole character.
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

// Copies the texts of the input's array, but no more than ten.
std::vector<UicBatchTextItem> copy_multi_text(const KytSdkUicInputInfo& input);

// A copy of a text that can be judged and masked. It ends with kNulsAtAnyEnd NULs.
struct TextInWork {
  static constexpr size_t kRoom = sizeof(KytSdkUicInputInfo::msg_);

  explicit TextInWork(const std::string& text);
  alignas(char16_t) char bytes[kRoom - 1 + kNulsAtAnyEnd];
};

struct UicUserInputInfo : PendingEntry {
  // Copies an input into this object, in place of an earlier one.
  void assign(const KytSdkUicInputInfo& input, UicCallbackType type);
  void retire() noexcept override;

  // Returns how many bytes its texts and the game's data have together.
  size_t bytes() const;

  // Returns what the game is told beside the verdict and the masked text. The result points into
  // this object.
  KytSdkUicResultInfo result_info() const;

  UicCallbackType uic_callback_type_ = UicCallbackType::kText;
  bool settled_ = false;  // the game has heard the verdict, or never will
  uint32_t door_level_ = 0;
  uint32_t language_ = 0;
  uint32_t msg_len_ = 0;
  QOL_Time_Value msg_add_time_;  // wall clock
  std::string msg_;              // never masked here: a verdict may have to be made a second time
  std::string callback_data_;
  std::vector<UicBatchTextItem> texts_;  // of a multi-text input

  // Only for the log and the bills (bill_line.h).
  std::string head_pic_url_;
  std::string reserve_buf_;
  uint32_t msg_scene_ = 0;
  uint32_t code_ = 0;
  char req_id_[128] = {};
};

}  // namespace kyt_sdk_impl
