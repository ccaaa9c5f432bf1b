// QOL_Db_Result: the rows that a query has found, read one by one and field by field.
//
//   while (rows.fetch_row_next()) rows >> name >> level;
//
// SQL NULL, what doesn't convert, and what lies past the last field read as 0 or an empty text.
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

  // Owns the set from now on.
  void attach(MYSQL_RES* set);
  void free_result() { attach(nullptr); }

  uint32_t row_count() const { return row_count_; }  // 0 for a set that is read as it comes
  uint32_t field_count() const { return field_count_; }

  bool fetch_row_next();
  int seek_row(uint32_t row);  // 0 or -1

  // These go on to the next field.
  QOL_Db_Result& operator>>(std::string& text);
  QOL_Db_Result& operator>>(unsigned short& number);
  QOL_Db_Result& operator>>(unsigned int& number);
  QOL_Db_Result& operator>>(long& number);
  QOL_Db_Result& operator>>(long long& number);
  QOL_Db_Result& operator>>(unsigned long long& number);
  QOL_Db_Result& operator>>(float& number);
  QOL_Db_Result& operator>>(double& number);

  // So do these: as much as fits, with a NUL and without. They give the length that they copied.
  size_t read_text(void* buffer, size_t size);
  size_t read_bytes(void* buffer, size_t size);

  // These go on too, but stay at the last field once they are there.
  QOL_Db_Result& operator>>(char& character);
  QOL_Db_Result& operator>>(unsigned char& character);
  QOL_Db_Result& operator>>(short& number);
  QOL_Db_Result& operator>>(int& number);
  QOL_Db_Result& operator>>(unsigned long& number);

  // By a column's name, in any letter case.
  struct Field {
    const char* text;  // null for SQL NULL
    size_t length;
    enum_field_types type;
  };
  std::optional<Field> field(const char* name) const;  // of the current row, if there is one

  // As much as fits, without a NUL; nothing without a current row. -1 without such a column.
  int copy_field(const char* name, void* buffer, size_t size) const;

  // How wide the column is declared, or -1.
  int64_t display_length(const char* name) const;
  int64_t display_length(uint32_t index) const;

 private:
  enum AtLastField { kGoOn, kStay };

  uint32_t index_of(const char* name) const;         // field_count() when there is none
  std::string_view take(AtLastField at_last_field);  // ends with a NUL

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
