/*
 * Walks through a MYSQL_RES row by row and turns its texts into the caller's types. attach()
 * stores the set with its counts and columns, and fetch_row_next() then loads a row and puts
 * next_field_ back to 0. The operators and the read functions get their text from take(), which
 * moves next_field_. Access by column name goes through index_of() instead and leaves next_field_
 * alone, so both ways can be mixed within a row.
 */
#include "commlib/qollib/database/db_result.h"

#include <charconv>
#include <cstdio>

#include "commlib/qollib/text/text.h"

void QOL_Db_Result::attach(MYSQL_RES* set) {
  if (set_) mysql_free_result(set_);
  set_ = set;
  row_count_ = set ? static_cast<uint32_t>(mysql_num_rows(set)) : 0;
  field_count_ = set ? mysql_num_fields(set) : 0;
  columns_ = set ? mysql_fetch_fields(set) : nullptr;
  // The old row belonged to the freed set. lengths_ and next_field_ may stay stale, because they
  // are used only while row_ is set, and fetch_row_next() renews them.
  row_ = nullptr;
}

bool QOL_Db_Result::fetch_row_next() {
  row_ = set_ ? mysql_fetch_row(set_) : nullptr;
  lengths_ = row_ ? mysql_fetch_lengths(set_) : nullptr;
  next_field_ = 0;
  return row_ != nullptr;
}

int QOL_Db_Result::seek_row(uint32_t row) {
  // With 3 stored rows, 0 to 2 pass. A count of 0 stops every call here, so mysql_data_seek()
  // never gets a null set.
  if (row >= row_count_) return -1;
  mysql_data_seek(set_, row);
  return fetch_row_next() ? 0 : -1;
}

std::string_view QOL_Db_Result::take(AtLastField at_last_field) {
  if (!row_ || next_field_ == field_count_) return "";
  const uint32_t index = next_field_;
  // With 3 fields, a read at index 2 moves on to 3 with kGoOn, and later reads give an empty text.
  // With kStay the index remains 2.
  if (at_last_field == kGoOn || index + 1 < field_count_) ++next_field_;
  return row_[index] ? std::string_view(row_[index], lengths_[index]) : "";
}

// The format must fit the type of Number. sscanf() writes nothing if the text is empty or doesn't
// match, hence the 0 beforehand. It also needs the NUL behind the text that take() provides.
template <class Number>
QOL_Db_Result& QOL_Db_Result::scan(const char* format, Number& number, AtLastField at_last_field) {
  number = 0;
  std::sscanf(take(at_last_field).data(), format, &number);
  return *this;
}

// sscanf() is of no use here: it expects the decimal sign of the program's locale, which may be a
// comma.
template <class Number>
QOL_Db_Result& QOL_Db_Result::scan_fraction(Number& number) {
  number = 0;
  const std::string_view text = take(kGoOn);
  // Unlike sscanf(), from_chars() doesn't skip leading space. On an error it leaves the 0 in
  // place.
  std::from_chars(QOL_LIB::skip_space(text.data()), text.data() + text.size(), number);
  return *this;
}

QOL_Db_Result& QOL_Db_Result::operator>>(std::string& text) {
  text = take(kGoOn);
  return *this;
}

QOL_Db_Result& QOL_Db_Result::operator>>(unsigned short& number) { return scan("%hu", number); }
QOL_Db_Result& QOL_Db_Result::operator>>(unsigned int& number) { return scan("%u", number); }
QOL_Db_Result& QOL_Db_Result::operator>>(long& number) { return scan("%ld", number); }
QOL_Db_Result& QOL_Db_Result::operator>>(long long& number) { return scan("%lld", number); }
QOL_Db_Result& QOL_Db_Result::operator>>(unsigned long long& number) {
  return scan("%llu", number);
}
QOL_Db_Result& QOL_Db_Result::operator>>(float& number) { return scan_fraction(number); }
QOL_Db_Result& QOL_Db_Result::operator>>(double& number) { return scan_fraction(number); }

// This takes the first byte, not a number: "7" is read as the character '7'.
QOL_Db_Result& QOL_Db_Result::operator>>(char& character) { return scan("%c", character, kStay); }
QOL_Db_Result& QOL_Db_Result::operator>>(unsigned char& character) {
  return scan("%c", character, kStay);
}
QOL_Db_Result& QOL_Db_Result::operator>>(short& number) { return scan("%hd", number, kStay); }
QOL_Db_Result& QOL_Db_Result::operator>>(int& number) { return scan("%d", number, kStay); }
QOL_Db_Result& QOL_Db_Result::operator>>(unsigned long& number) {
  return scan("%lu", number, kStay);
}

size_t QOL_Db_Result::read_text(void* buffer, size_t size) {
  // With a size of 5, "abcdef" becomes "abcd" and a NUL, and 4 is returned. The rest of the field
  // is skipped. A size of 0 writes nothing but still uses up the field.
  const size_t length = read_bytes(buffer, size > 0 ? size - 1 : 0);
  if (size > 0) static_cast<char*>(buffer)[length] = '\0';
  return length;
}

size_t QOL_Db_Result::read_bytes(void* buffer, size_t size) {
  return take(kGoOn).copy(static_cast<char*>(buffer), size);
}

// If several columns share a name, the first one is found.
uint32_t QOL_Db_Result::index_of(const char* name) const {
  uint32_t index = 0;
  while (index < field_count_ && QOL_LIB::strcasecmp(columns_[index].name, name) != 0) ++index;
  return index;
}

std::optional<QOL_Db_Result::Field> QOL_Db_Result::field(const char* name) const {
  const uint32_t index = index_of(name);
  if (!row_ || index == field_count_) return {};
  return Field{row_[index], lengths_[index], columns_[index].type};
}

int QOL_Db_Result::copy_field(const char* name, void* buffer, size_t size) const {
  // field() is also empty when there is no current row, so a missing column is checked separately.
  if (index_of(name) == field_count_) return -1;
  if (const auto found = field(name)) {
    std::string_view(found->text, found->length).copy(static_cast<char*>(buffer), size);
  }
  return 0;
}

int64_t QOL_Db_Result::display_length(const char* name) const {
  // An unknown name gives field_count_, which the other overload answers with -1.
  return display_length(index_of(name));
}

int64_t QOL_Db_Result::display_length(uint32_t index) const {
  return index < field_count_ ? static_cast<int64_t>(columns_[index].length) : -1;
}
