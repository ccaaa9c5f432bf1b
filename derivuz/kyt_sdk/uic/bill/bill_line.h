// UicBillLine writes one bill of the text check, column by column, when it goes out of scope.
//
//   if (!KytSdkFramework::need_output_bill()) return;
//   UicBillLine(50431013, "send src succ", account).text(req_id).number(seq).empty(2);
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "commlib/comm/bill/bill_record.h"
#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"
#include "derivuz/kyt_sdk/uic/request/src_pkg_callback.h"

namespace kyt_sdk_impl {

class UicBillLine : public QOL_NON_Copyable {
 public:
  UicBillLine(uint32_t kind, const char* label, const AccountRecord& account);
  ~UicBillLine();  // where memory is short, the bill is lost

  UicBillLine& uin(uint32_t uin);  // instead of the one made of the account
  UicBillLine& text(std::string_view text);
  UicBillLine& number(uint64_t number) { return text(std::to_string(number)); }
  UicBillLine& empty(size_t count);
  UicBillLine& blank() { return text(" "); }

  // Since when the input waited, until when, and how long: four columns.
  UicBillLine& waiting_time(const UicUserInputInfo* input);

 private:
  CommBillRecord& record_;
};

// Whose the bill of an answer is: the input's player, or without an input the one that the reply's
// package names. Without that too, the account's text says how far the reply could be read.
AccountRecord billed_account(const UicUserInputInfo* input, const SrcPkgCallback* package,
                             bool has_reply);

// The text in UTF-8; empty while nobody wants bills.
std::string copy_for_bill(std::span<const char> text);

// How long the steps of an answer took, in microseconds. The clock is only read for a bill.
class StepTimes {
 public:
  void next() {
    if (!wanted_) return;
    const QOL_Time_Value now = QOL_OS::get_uptime();
    steps_[count_++] = (now - last_).to_usec();
    last_ = now;
  }
  uint64_t operator[](size_t step) const { return steps_[step]; }

 private:
  bool wanted_ = KytSdkFramework::need_output_bill();
  QOL_Time_Value last_ = wanted_ ? QOL_OS::get_uptime() : QOL_Time_Value();
  std::array<uint64_t, 5> steps_{};
  size_t count_ = 0;
};

}  // namespace kyt_sdk_impl
