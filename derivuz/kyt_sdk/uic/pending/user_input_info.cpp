#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

#include <algorithm>
#include <cstring>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/request/game_encoding.h"

namespace kyt_sdk_impl {
namespace {

// Only games whose texts are UTF-8 can check several at once (see include/kyt_sdk/text_check.h).
std::string copy_text(const char* text, size_t longest) {
  if (!text) text = "";
  return std::string(text, UserText::fitting_length(TextEncoding::kUtf8, text, longest))
      .append(kNulsAtAnyEnd - 1, '\0');  // a string adds one NUL itself
}

}  // namespace

// include/kyt_sdk/text_check.h tells games these limits.
UicBatchTextItem::UicBatchTextItem(const KytSdkUicMultiTextItem& item)
    : text_(copy_text(item.text, UserText::kMaxUnits)),
      title_(copy_text(item.title, 299)),
      introduction_(copy_text(item.introduction, 999)),
      extra_data_(copy_text(item.extra_data, 4094)),
      scene_id_(item.scene_id),
      language_(item.language) {}

std::vector<UicBatchTextItem> copy_multi_text(const KytSdkUicInputInfo& input) {
  const KytSdkUicMultiTextItem* items = input.multi_text_array_;
  return {items, items + std::min(input.multi_text_cnt_, kMostTexts)};
}

TextInWork::TextInWork(const std::string& text) {
  memset(bytes + text.copy(bytes, kRoom - 1), 0, kNulsAtAnyEnd);
}

void UicUserInputInfo::assign(const KytSdkUicInputInfo& input, UicCallbackType type) {
  const TextEncoding encoding = game_encoding();
  const size_t unit = unit_size(encoding);
  uic_callback_type_ = type;
  settled_ = false;
  door_level_ = std::min(input.door_level_, kHighestDoorLevel);
  language_ = input.language_;
  msg_len_ = input.msg_len_;
  msg_add_time_ = QOL_OS::gettimeofday();
  msg_.assign(input.msg_,
              unit * UserText::length(encoding, input.msg_, sizeof(input.msg_) / unit - 1));
  callback_data_.assign(input.callback_data_, input.callback_data_len_);
  texts_ = copy_multi_text(input);
  head_pic_url_.assign(input.head_pic_url_);
  reserve_buf_.assign(input.reserve_buf_, input.reserve_buf_len_);
  msg_scene_ = input.msg_scene_;
  code_ = input.code_;
  QOL_LIB::bounded_strcpy(req_id_, input.req_id_);
}

// Keeps the memory of short texts, so that the next input needs none. Long texts are rare, and
// would fill the memory if each entry kept the room for one.
void UicUserInputInfo::retire() noexcept {
  constexpr size_t kMostKept = 1024;  // bytes
  texts_.clear();
  for (std::string* text : {&msg_, &reserve_buf_}) {  // the other members are always short
    if (text->capacity() > kMostKept) std::string().swap(*text);
  }
}

size_t UicUserInputInfo::bytes() const {
  size_t sum = msg_.size() + callback_data_.size() + head_pic_url_.size() + reserve_buf_.size();
  for (const UicBatchTextItem& text : texts_) sum += text.size();
  return sum;
}

KytSdkUicResultInfo UicUserInputInfo::result_info() const {
  KytSdkUicResultInfo info{};
  info.account = KytSdkAccountAdapter::to_public(account_);
  info.msg_len = msg_len_;
  info.msg = "\0";  // empty also in UTF-16
  info.callback_data_len = static_cast<uint16_t>(callback_data_.size());
  info.callback_data = callback_data_.c_str();
  return info;
}

}  // namespace kyt_sdk_impl
