/*
 * Collects the columns of one bill in separate buffers and joins them into a line that
 * CommBillOutput sends on. The log type and the uin determine which outputs want the bill; while
 * none does, the calls that add content return early. flush() completes the uin, formats the line,
 * hands it over and resets the record. set_line() and output_line() skip the formatting but use
 * the same numbers and the same filter result.
 */
#include "commlib/comm/bill/bill_record.h"

#include <charconv>

#include "commlib/qollib/at_scope_end.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/text/control_character.h"

namespace {

constexpr size_t kTextRoom = 30720;
constexpr size_t kShortTextRoom = 512;
constexpr size_t kStringRoom = 32;
constexpr size_t kExtensionRoom = 30718;

void append_number(std::string& text, int64_t value) {
  // The longest int64_t has 20 characters with its sign. to_chars() writes no terminator, so the
  // pointer it returns marks the end.
  char digits[24];
  text.append(digits, std::to_chars(digits, digits + sizeof(digits), value).ptr);
}

// A text must not begin another column or another line.
void append_text(std::string& line, std::string_view text, size_t room) {
  for (const char c : text.substr(0, room))
    line += c == '|' || QOL_LIB::is_control_character(c) ? ' ' : c;
}

}  // namespace

// The arithmetic wraps at 32 bits. The text "ab" gives 97 * 131 + 98 = 12805, and an empty one
// gives 0. Going through signed char makes a byte such as 0xFF count as -1 on every platform,
// whether or not its plain char is signed. The pointer must not be null.
uint32_t uin_of_account(const char* account) {
  uint32_t uin = 0;
  for (; *account; ++account)
    uin = uin * 131 + static_cast<uint32_t>(static_cast<signed char>(*account));
  return uin;
}

CommBillRecord& CommBillRecord::instance() {
  // The record is never deleted, so it can still be used while the process ends.
  static auto* const record = new CommBillRecord(CommBillOutput::instance());
  return *record;
}

// Takes the next column and writes its separator at once, so even an empty text uses up a column.
// The caller appends the content to the string returned.
std::string* CommBillRecord::Columns::next() {
  if (count == room) return nullptr;
  ++count;
  text += '|';
  return &text;
}

void CommBillRecord::Columns::clear() {
  text.clear();
  count = 0;
}

CommBillRecord& CommBillRecord::set_bill_id(uint32_t bill_id) {
  bill_id_ = bill_id;
  return *this;
}

CommBillRecord& CommBillRecord::set_log_type(uint32_t log_type) {
  numbers_.log_type = log_type;
  const auto filter = filter_.get();
  // The answer is kept until the next set_log_type() or reset(). A filter that is replaced in
  // between doesn't change it for this bill.
  filtered_ = filter ? filter->outputs_that_drop(log_type) : 0;
  return *this;
}

CommBillRecord& CommBillRecord::set_uin(uint32_t uin) {
  numbers_.uin = uin;
  const auto filter = filter_.get();
  is_sampled_ = filter && filter->samples(uin);
  return *this;
}

CommBillRecord& CommBillRecord::fill_uin_from_account() {
  if (numbers_.uin == 0) numbers_.uin = uin_of_account(account_.account_);
  return *this;
}

CommBillRecord& CommBillRecord::set_reserve_value(uint32_t value) {
  reserve_value_ = value;
  return *this;
}

CommBillRecord& CommBillRecord::set_game_id(uint32_t game_id) {
  numbers_.game_id = account_.game_id_ = game_id;
  keeps_game_id_ = false;
  return *this;
}

CommBillRecord& CommBillRecord::set_default_game_id(uint32_t game_id) {
  set_game_id(game_id);
  // This must come after set_game_id(), which clears the flag.
  keeps_game_id_ = true;
  return *this;
}

CommBillRecord& CommBillRecord::set_account(const BillAccountInfo& account) {
  if (!is_wanted()) return *this;
  account_ = account;
  // The caller's array may lack a terminator, and both the hash and format_line() read up to one.
  account_.account_[sizeof(account_.account_) - 1] = '\0';
  // This ends a default game id even if the account's game is 0. An account that was ignored above
  // leaves the default alone.
  return set_game_id(account.game_id_);
}

CommBillRecord& CommBillRecord::set_account_record(const AccountRecord& account) {
  if (!is_wanted()) return *this;
  BillAccountInfo info = {.account_ = {},
                          .account_type_ = account.account_id_.account_type_,
                          .plat_id_ = account.plat_id_,
                          .game_id_ = account.game_id_,
                          .world_id_ = account.world_id_,
                          .channel_id_ = account.channel_id_};
  QOL_LIB::bounded_strcpy(info.account_, account.account_id_.account_);
  return set_account(info);
}

CommBillRecord& CommBillRecord::set_text(std::string_view text) {
  if (!is_wanted()) return *this;
  text_.clear();
  append_text(text_, text, kTextRoom);
  return *this;
}

CommBillRecord& CommBillRecord::add_str(std::string_view text) {
  if (!is_wanted()) return *this;
  if (std::string* column = short_texts_.next()) append_text(*column, text, kShortTextRoom);
  return *this;
}

CommBillRecord& CommBillRecord::add_int(int64_t value) {
  if (!is_wanted()) return *this;
  if (std::string* column = integers_.next()) append_number(*column, value);
  return *this;
}

CommBillRecord& CommBillRecord::add_string(std::string_view text) {
  if (!is_wanted()) return *this;
  if (std::string* column = strings_.next()) append_text(*column, text, kStringRoom);
  return *this;
}

CommBillRecord& CommBillRecord::add_strings(std::span<const std::string_view> texts) {
  for (const std::string_view text : texts) add_string(text);
  return *this;
}

CommBillRecord& CommBillRecord::add_text_column(std::string_view text) {
  if (!is_wanted()) return *this;
  std::string column;
  // The text must end at its first NUL before append_text() sees it. Otherwise, the NUL would
  // become a blank and what follows would stay in the column.
  append_text(column, text.substr(0, text.find('\0')), kExtensionRoom);
  return add_column(column);
}

CommBillRecord& CommBillRecord::add_column(std::string_view column) {
  if (!is_wanted()) return *this;
  // The separators count, too. After a column of 100 bytes, 101 are taken, so the next may have
  // 30616. The size is compared before the column is cut at a NUL.
  if (column.size() + extension_.size() < kExtensionRoom)
    extension_ += column.substr(0, column.find('\0'));
  extension_ += '|';  // also if the text was left out, so that the next column keeps its place
  return *this;
}

void CommBillRecord::flush() {
  // The reset also happens when the bill is unwanted, so nothing of it gets into the next one.
  const QOL_LIB::AtScopeEnd ending([this] { reset(); });  // also if the line throws bad_alloc
  if (!is_wanted()) return;
  fill_uin_from_account();
  format_line();
  output_line();
}

CommBillRecord& CommBillRecord::set_line(std::string_view line) {
  line_.clear();
  // A line that is too long leaves line_ empty, and output_line() then writes nothing.
  if (line.size() <= CommBillOutput::kLongestLine + 1) line_ = line.substr(0, line.find('\0'));
  return *this;
}

void CommBillRecord::output_line() {
  // Neither this nor reset() empties line_, so another call writes the same line again, with the
  // numbers and the filter result of that moment.
  if (!line_.empty()) output_.output_line(line_, numbers_, wanted_by());
}

void CommBillRecord::add_number(int64_t value) {
  line_ += '|';
  append_number(line_, value);
}

// Pads to the full number of columns, so that those behind keep their place. After two calls of
// add_str(), the text holds two separators, and two more follow.
void CommBillRecord::add_columns(const Columns& columns) {
  line_ += columns.text;
  line_.append(columns.room - columns.count, '|');
}

// The fixed columns are 2 for id and time, 5 numbers, 1 text, 4 + 64 + 5 from the lists, 3 empty
// ones, the account, its 5 numbers and 29 empty ones: 119 in all. A change to any of these counts
// shifts all columns behind it.
void CommBillRecord::format_line() {
  constexpr size_t kEmptyBehindStrings = 3;
  constexpr size_t kEmptyBehindAccount = 29;
  line_.clear();
  append_number(line_, bill_id_);
  (line_ += '|') += output_.time_text().data();
  constexpr uint32_t kUnused = 0;
  for (const uint32_t number :
       {numbers_.uin, numbers_.log_type, numbers_.game_id, reserve_value_, kUnused})
    add_number(number);
  (line_ += '|') += text_;
  add_columns(short_texts_);
  add_columns(integers_);
  add_columns(strings_);
  line_.append(kEmptyBehindStrings, '|');
  line_ += '|';
  append_text(line_, account_.account_, sizeof(account_.account_));
  for (const uint32_t number : {account_.account_type_, account_.plat_id_, account_.game_id_,
                                account_.world_id_, account_.channel_id_})
    add_number(number);
  line_.append(kEmptyBehindAccount, '|');
  if (!extension_.empty()) (line_ += '|') += extension_;
  // With the newline, the longest line has exactly kLongestLine bytes, which send_line() still
  // accepts. The cut takes away the end, so the added columns suffer first.
  if (line_.size() >= CommBillOutput::kLongestLine) line_.resize(CommBillOutput::kLongestLine - 1);
  line_ += '\n';
}

CommBillRecord& CommBillRecord::reset() {
  numbers_.log_type = numbers_.uin = reserve_value_ = filtered_ = 0;
  is_sampled_ = false;
  // A default game id stays in the numbers of the next bill. The bill id isn't reset at all.
  if (!keeps_game_id_) numbers_.game_id = 0;
  account_ = {};  // the columns behind the account never keep the default game id
  text_.clear();
  extension_.clear();
  for (Columns* columns : {&short_texts_, &integers_, &strings_}) columns->clear();
  return *this;
}
