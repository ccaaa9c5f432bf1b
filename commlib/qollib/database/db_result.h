// QOL_Db_Result: the rows that a query has found, read one by one and field by field.
//
//   while (rows.fetch_row_next()) rows >> name >> level;
//
// A field is read as 0 or as an empty text if it is SQL NULL, or if the row has no further field. A
// text that is no number is read as 0, too. A number that is too large for the variable is read as
// another number.
#pragma once

#include <mariadb/mysql.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "commlib/qollib/non_copyable.h"

class QOL_Db_Result : public QOL_NON_Copyable {
 public:
  QOL_Db_Result() = default;
  explicit QOL_Db_Result(MYSQL_RES* set) { attach(set); }
  ~QOL_Db_Result() { free_result(); }

  // Takes over `set`, and frees it later. The old one is freed now.
  void attach(MYSQL_RES* set);
  void free_result() { attach(nullptr); }

  uint32_t row_count() const { return row_count_; }  // 0 if rows still come from the server
  uint32_t field_count() const { return field_count_; }

  // Reads the next row. Returns false after the last one, and also if the connection breaks: ask
  // for its error_code() after the loop.
  bool fetch_row_next();

  // Reads this row. The first one is 0. Returns 0, or -1 if there is no such row, or if the rows
  // still come from the server.
  int seek_row(uint32_t row);

  // Each of these reads a field, and goes on to the next one.
  QOL_Db_Result& operator>>(std::string& text);
  QOL_Db_Result& operator>>(unsigned short& number);
  QOL_Db_Result& operator>>(unsigned int& number);
  QOL_Db_Result& operator>>(long& number);
  QOL_Db_Result& operator>>(long long& number);
  QOL_Db_Result& operator>>(unsigned long long& number);
  QOL_Db_Result& operator>>(float& number);
  QOL_Db_Result& operator>>(double& number);

  // These also read a field, and go on to the next one. They copy as many bytes as fit, read_text()
  // with a NUL and read_bytes() without one, and return how many bytes of the field they copied.
  size_t read_text(void* buffer, size_t size);
  size_t read_bytes(void* buffer, size_t size);

  // These read a field, too. But at the last field they stay, and the next call reads it again.
  // Servers that use this library may rely on that.
  QOL_Db_Result& operator>>(char& character);
  QOL_Db_Result& operator>>(unsigned char& character);
  QOL_Db_Result& operator>>(short& number);
  QOL_Db_Result& operator>>(int& number);
  QOL_Db_Result& operator>>(unsigned long& number);

  // These find a field by the name of its column, in upper or lower case letters.
  struct Field {
    const char* text;  // null for SQL NULL
    size_t length;
    enum_field_types type;
  };
  std::optional<Field> field(const char* name) const;  // of the current row, if there is one

  // Copies as many bytes as fit, without a NUL, or nothing if there is no current row. Returns 0,
  // or -1 if there is no such column.
  int copy_field(const char* name, void* buffer, size_t size) const;

  // Returns the declared width of the column, or -1 if there is no such column.
  int64_t display_length(const char* name) const;
  int64_t display_length(uint32_t index) const;

 private:
  enum AtLastField { kGoOn, kStay };

  uint32_t index_of(const char* name) const;         // field_count() if there is no such column
  std::string_view take(AtLastField at_last_field);  // the next field; a NUL follows its text

  template <class Number>
  QOL_Db_Result& scan(const char* format, Number& number, AtLastField at_last_field = kGoOn);
  template <class Number>
  QOL_Db_Result& scan_fraction(Number& number);

  MYSQL_RES* set_ = nullptr;
  uint32_t row_count_ = 0;
  uint32_t field_count_ = 0;
  const MYSQL_FIELD* columns_ = nullptr;

  MYSQL_ROW row_ = nullptr;
  const unsigned long* lengths_ = nullptr;
  uint32_t next_field_ = 0;
};
