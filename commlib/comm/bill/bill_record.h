// CommBillRecord writes a bill: something that happened, as a line of columns that other
// systems evaluate.
//
//   record.set_bill_id(5043).set_log_type(7).set_account_record(account).set_text("kicked")
//       .add_int(3)
//       .flush();
//
// writes "5043|2026-12-12 09:03:13|1234|7|...|kicked|...", always with the same 119 columns and
// then those of add_column(). After flush() the next record begins; the bill id and the default
// game id stay. What exceeds a limit is cut or left out.
//
// One thread builds one record. While nobody wants it, the setters do next to nothing: so name
// the log type and the uin first, which decide whether it is filtered.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "commlib/comm/bill/bill_output.h"
#include "commlib/comm/protocol/account.ksb.h"

struct BillAccountInfo {
  char account_[65];
  uint32_t account_type_;
  uint32_t plat_id_;
  uint32_t game_id_;
  uint32_t world_id_;
  uint32_t channel_id_;
};

// The number that bills know an account by, or another text.
uint32_t uin_of_account(const char* account);

class CommBillRecord : public QOL_NON_Copyable {
 public:
  // The record of a server's main thread. It writes to CommBillOutput::instance().
  static CommBillRecord& instance();

  // The output must outlive the record.
  explicit CommBillRecord(CommBillOutput& output) : output_(output), filter_(output.filter()) {}

  CommBillRecord& set_bill_id(uint32_t bill_id);
  CommBillRecord& set_log_type(uint32_t log_type);
  CommBillRecord& set_uin(uint32_t uin);  // 0: made of the account
  CommBillRecord& set_reserve_value(uint32_t value);
  CommBillRecord& fill_uin_from_account();  // unless it has one

  // The game of this record, or of this and all later ones. An account names one too.
  CommBillRecord& set_game_id(uint32_t game_id);
  CommBillRecord& set_default_game_id(uint32_t game_id);
  CommBillRecord& set_account(const BillAccountInfo& account);
  CommBillRecord& set_account_record(const AccountRecord& account);

  // In these texts, '|' and control characters become blanks.
  CommBillRecord& set_text(std::string_view text);    // up to 30720 characters
  CommBillRecord& add_str(std::string_view text);     // four, of up to 512 characters
  CommBillRecord& add_string(std::string_view text);  // five, of up to 32 characters
  CommBillRecord& add_strings(std::span<const std::string_view> texts);

  CommBillRecord& add_int(int64_t value);  // 64

  // Behind all others, 30718 bytes in all: a text as those above, or a column as it is. One that
  // doesn't fit is left empty.
  CommBillRecord& add_text_column(std::string_view text);
  CommBillRecord& add_column(std::string_view column);

  // For a step that many records share.
  //
  //   record.apply(add_server_columns).flush();
  CommBillRecord& apply(CommBillRecord& (*manipulator)(CommBillRecord&)) {
    return manipulator(*this);
  }

  void flush();

  // Forgets a bill that never came to its flush(), for want of memory.
  CommBillRecord& reset();

  // In place of the columns and flush(): a finished line, which goes where the record's numbers
  // say. The record stays as it is. A line of more than 62465 bytes is not taken.
  CommBillRecord& set_line(std::string_view line);
  void output_line();

 private:
  // Columns of one kind, each with a '|' in front.
  struct Columns {
    size_t room;
    std::string text{};
    size_t count = 0;

    std::string* next();  // null when all are taken
    void clear();
  };

  uint32_t wanted_by() const { return output_.output_type() & ~(is_sampled_ ? 0 : filtered_); }
  bool is_wanted() const { return wanted_by() != 0; }
  void format_line();
  void add_number(int64_t value);
  void add_columns(const Columns& columns);

  CommBillOutput& output_;
  QOL_LIB::Snapshot<BillFilter>::Reader filter_;
  uint32_t filtered_ = 0;  // the outputs that leave this log type out
  bool is_sampled_ = false;

  uint32_t bill_id_ = 0;
  BillNumbers numbers_;
  bool keeps_game_id_ = false;
  uint32_t reserve_value_ = 0;
  BillAccountInfo account_{};

  // Texts keep their memory from one record to the next.
  std::string text_;
  Columns short_texts_{4};
  Columns integers_{64};
  Columns strings_{5};
  std::string extension_;
  std::string line_;
};
