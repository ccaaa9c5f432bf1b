// CommBillRecord writes a bill: something that happened, as a line of columns that other systems
// evaluate.
//
//   record.set_bill_id(5043).set_log_type(7).set_account_record(account).set_text("kicked")
//       .add_int(3)
//       .flush();
//
// writes "5043|2026-12-12 09:03:13|1234|7|...|kicked|...". Each line has the same 119 columns, and
// then those of add_column(). What exceeds a limit is cut or left out. flush() ends the bill, and
// the next call begins a new one, which keeps the bill id.
//
// Set the log type and the uin first. They decide whether the output's filter drops the bill. As
// long as it does, accounts, texts, numbers and columns are ignored. They are lost, also if a later
// set_uin() shows that the bill must be written.
//
// A record belongs to one thread.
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

// Returns the uin that bills use for an account: a hash of its text. Bills about a player's name
// use the same hash of the name.
uint32_t uin_of_account(const char* account);

class CommBillRecord : public QOL_NON_Copyable {
 public:
  // The record of a server's main thread. It writes to CommBillOutput::instance().
  static CommBillRecord& instance();

  // The output must outlive the record.
  explicit CommBillRecord(CommBillOutput& output) : output_(output), filter_(output.filter()) {}

  CommBillRecord& set_bill_id(uint32_t bill_id);
  CommBillRecord& set_log_type(uint32_t log_type);
  CommBillRecord& set_reserve_value(uint32_t value);

  // If the uin is 0, flush() makes it from the account, and fill_uin_from_account() does so at
  // once. But only set_uin() looks whether the filter keeps all bills of this player.
  CommBillRecord& set_uin(uint32_t uin);
  CommBillRecord& fill_uin_from_account();

  // set_game_id() and an account set the game of this bill. The default game id is for this bill
  // and those that follow, until set_game_id() or an account names a game: this ends the default
  // for good.
  CommBillRecord& set_game_id(uint32_t game_id);
  CommBillRecord& set_default_game_id(uint32_t game_id);
  CommBillRecord& set_account(const BillAccountInfo& account);
  CommBillRecord& set_account_record(const AccountRecord& account);

  // In these texts, '|' and control characters become blanks. A text that is too long is cut after
  // its last byte that fits, also within a character.
  CommBillRecord& set_text(std::string_view text);    // up to 30720 bytes
  CommBillRecord& add_str(std::string_view text);     // up to four texts, of up to 512 bytes each
  CommBillRecord& add_string(std::string_view text);  // up to five texts, of up to 32 bytes each
  CommBillRecord& add_strings(std::span<const std::string_view> texts);

  CommBillRecord& add_int(int64_t value);  // up to 64 numbers

  // Add a column behind all others. add_text_column() changes its text as above, add_column() takes
  // it as it is. All these columns share 30717 bytes; a text that doesn't fit is left out, and its
  // column stays empty. A line that has such columns ends with one more, which is empty.
  CommBillRecord& add_text_column(std::string_view text);
  CommBillRecord& add_column(std::string_view column);

  // Calls a function that sets columns which many bills share:
  //
  //   record.apply(add_server_columns).flush();
  CommBillRecord& apply(CommBillRecord& (*manipulator)(CommBillRecord&)) {
    return manipulator(*this);
  }

  // Writes the bill and begins the next one.
  void flush();

  // Forgets a bill that was begun and not finished. Call it before a new bill if an exception may
  // have kept the last one from its flush().
  CommBillRecord& reset();

  // For a finished line, use these in place of the columns and flush(). The line must end with a
  // newline. output_line() writes it where the record's log type and uin allow, and doesn't begin a
  // new bill. A line that exceeds CommBillOutput::kLongestLine by one byte goes only to the file,
  // and a longer one nowhere.
  CommBillRecord& set_line(std::string_view line);
  void output_line();

 private:
  // Columns of one kind, each with a '|' in front.
  struct Columns {
    size_t room;
    std::string text{};
    size_t count = 0;

    std::string* next();  // null if all columns are taken
    void clear();
  };

  uint32_t wanted_by() const { return output_.output_type() & ~(is_sampled_ ? 0 : filtered_); }
  bool is_wanted() const { return wanted_by() != 0; }
  void format_line();
  void add_number(int64_t value);
  void add_columns(const Columns& columns);

  CommBillOutput& output_;
  QOL_LIB::Snapshot<BillFilter>::Reader filter_;
  uint32_t filtered_ = 0;  // the outputs that the filter drops this log type from
  bool is_sampled_ = false;

  uint32_t bill_id_ = 0;
  BillNumbers numbers_;
  bool keeps_game_id_ = false;
  uint32_t reserve_value_ = 0;
  BillAccountInfo account_{};

  // Texts keep their memory from one bill to the next.
  std::string text_;
  Columns short_texts_{4};
  Columns integers_{64};
  Columns strings_{5};
  std::string extension_;
  std::string line_;
};
