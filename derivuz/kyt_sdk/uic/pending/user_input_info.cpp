#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

#include <algorithm>
#include <cstring>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kHighestDoorLevel = 10;

std::string copy_text(const char* text, size_t longest) {
  return std::string(text ? text : "", text ? strnlen(text, longest) : 0).append(2, '\0');
}

}  // namespace

UicBatchTextItem::UicBatchTextItem(const KytSdkUicMultiTextItem& item)
    : text_(copy_text(item.text, 14999)),
      title_(copy_text(item.title, 299)),
      introduction_(copy_text(item.introduction, 999)),
      extra_data_(copy_text(item.extra_data, 4094)),
      scene_id_(item.scene_id),
      language_(item.language) {}

std::vector<UicBatchTextItem> copy_multi_text(const KytSdkUicInputInfo& input) {
  const KytSdkUicMultiTextItem* items = input.multi_text_array_;
  return {items, items + std::min(input.multi_text_cnt_, kMostTexts)};
}

UicUserInputInfo::UicUserInputInfo(const KytSdkUicInputInfo& input, UicCallbackType type)
    : input_(input), texts_(copy_multi_text(input)), uic_callback_type_(type) {
  input_.multi_text_array_ = nullptr;
  input_.result_handler_ = nullptr;
  input_.door_level_ = std::min(input.door_level_, kHighestDoorLevel);
  memset(std::end(input_.msg_) - 2, 0, 2);  // the end of the text, also of UTF-16
}

KytSdkUicResultInfo UicUserInputInfo::result_info() const {
  KytSdkUicResultInfo info{};
  info.account = KytSdkAccountAdapter::to_public(input_.account_);
  info.msg_len = input_.msg_len_;
  info.msg = input_.msg_;
  info.callback_data_len = static_cast<uint16_t>(input_.callback_data_len_);
  info.callback_data = input_.callback_data_;
  return info;
}

}  // namespace kyt_sdk_impl
