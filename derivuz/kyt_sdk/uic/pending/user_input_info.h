// A text, or up to ten, that waits for its verdict.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/uic/backend/src_pkg_callback.h"
#include "derivuz/kyt_sdk/uic/callback_info.h"
#include "derivuz/kyt_sdk/uic/input_info.h"

namespace kyt_sdk_impl {

// One text of a multi-text input, in the library's own memory. Each part holds two NULs of its
// own, so that there are three behind it. Wherever the units of UTF-16 begin, one of them is 0: the
// configuration may name another encoding while a text waits.
struct UicBatchTextItem {
  // Parts that are too long are cut.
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

// By what the backend's reply, and people, find a pending input.
struct UicInputTicket {
  SrcPkgCallback package;
  std::string req_id;
};

struct UicUserInputInfo {
  UicUserInputInfo(const KytSdkUicInputInfo& input, UicCallbackType type);

  // Everything but the verdict itself. It refers to this object.
  KytSdkUicResultInfo result_info() const;

  KytSdkUicInputInfo input_;             // without the caller's pointers
  std::vector<UicBatchTextItem> texts_;  // of a multi-text input
  UicCallbackType uic_callback_type_;

  // These come with its place among the pending ones.
  UicInputTicket ticket_;
  QOL_Time_Value msg_add_time_;  // wall clock
  QOL_Time_Value deadline_;      // uptime
};

}  // namespace kyt_sdk_impl
