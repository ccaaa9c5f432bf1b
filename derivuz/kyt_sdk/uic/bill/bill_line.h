// A bill is a line of columns about one event, such as a verdict. Operators' tools evaluate bills.
// UicBillLine puts one bill of the text check together, column by column, and writes it when it
// goes out of scope.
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
  // `kind` is the number by which operators find this kind of bill.
  UicBillLine(uint32_t kind, const char* label, const AccountRecord& account);
  ~UicBillLine();  // if there is no memory, the bill is lost

  // Sets the uin. Without this call, it is a hash of the account's name.
  UicBillLine& uin(uint32_t uin);

  UicBillLine& text(std::string_view text);  // in the encoding that it has
  UicBillLine& number(uint64_t number) { return text(std::to_string(number)); }
  UicBillLine& empty(size_t count);
  UicBillLine& blank() { return text(" "); }  // a column that ends a group of columns

  // Adds four columns: when the input came, what time it is now, how many milliseconds lie between,
  // and their get_time_bucket().
  UicBillLine& waiting_time(const UicUserInputInfo* input);

 private:
  CommBillRecord& record_;
};

// Returns the account for the bill of an answer: that of the input or, without an input, that of
// the reply's package. Without either, the account's name is a text that tells operators what went
// wrong: the reply has no readable package, or could not be read at all.
AccountRecord billed_account(const UicUserInputInfo* input, const SrcPkgCallback* package,
                             bool has_reply);

// Returns a text of the game in UTF-8, or an empty one if no bills are written.
std::string copy_for_bill(std::span<const char> text);

// Measures how long the steps of an answer take, in microseconds. It reads the clock only if bills
// are written.
class StepTimes {
 public:
  // Ends a step, and begins the next one.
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
