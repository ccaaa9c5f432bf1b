#include "derivuz/kyt_sdk/uic/bill/bill_line.h"

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/request/text_conversion.h"

namespace kyt_sdk_impl {

UicBillLine::UicBillLine(uint32_t kind, const char* label, const AccountRecord& account)
    : record_(KytSdkBillRecorder::record()) {
  record_.set_log_type(kind)
      .set_account_record(account)
      .set_game_id(KytSdkFramework::get_game_id())
      .set_text(label);
}

UicBillLine::~UicBillLine() {
  guarded([this] { record_.flush(); });
}

UicBillLine& UicBillLine::uin(uint32_t uin) {
  record_.set_uin(uin);
  return *this;
}

UicBillLine& UicBillLine::text(std::string_view text) {
  record_.add_text_column(text);
  return *this;
}

UicBillLine& UicBillLine::empty(size_t count) {
  while (count-- > 0) record_.add_column("");
  return *this;
}

UicBillLine& UicBillLine::waiting_time(const UicUserInputInfo* input) {
  const QOL_Time_Value now = QOL_OS::gettimeofday();
  const QOL_Time_Value start = input ? input->msg_add_time_ : QOL_Time_Value();
  const uint64_t elapsed = input ? (now - start).to_msec() : 0;
  return number(start.to_usec())
      .number(now.to_usec())
      .number(elapsed)
      .number(get_time_bucket(elapsed));
}

AccountRecord billed_account(const UicUserInputInfo* input, const SrcPkgCallback* package,
                             bool has_reply) {
  if (input) return input->account_;
  AccountRecord account{};
  AccountId& id = account.account_id_;
  if (package) {
    QOL_LIB::bounded_strcpy(id.account_, package->account_);
    id.account_type_ = static_cast<uint16_t>(package->account_type_);
  } else {
    QOL_LIB::bounded_strcpy(id.account_, has_reply ? "error callback data" : "null account");
  }
  return account;
}

std::string copy_for_bill(std::span<const char> text) {
  if (!KytSdkFramework::need_output_bill()) return {};
  char utf8[6144];  // three bytes for each of 2047 characters
  game_text_to_utf8(game_encoding(), text, utf8);
  return utf8;
}

}  // namespace kyt_sdk_impl
