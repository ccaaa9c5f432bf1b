#include "commlib/qollib/database/db_command.h"

#include <charconv>
#include <cstdarg>
#include <cstdio>

namespace {

MYSQL_RES* take_rows(MYSQL* mysql, bool store) {
  return store ? mysql_store_result(mysql) : mysql_use_result(mysql);
}

}  // namespace

int QOL_Db_Command::set_connection(QOL_Db_Connection* connection) {
  if (!connection || !connection->is_connected()) return -1;
  connection_ = connection;
  return 0;
}

int QOL_Db_Command::set_sql(const char* format, ...) {
  std::string text(65536, '\0');
  va_list arguments;
  va_start(arguments, format);
  const int length = std::vsnprintf(text.data(), text.size(), format, arguments);
  va_end(arguments);
  const bool whole = length >= 0 && static_cast<size_t>(length) < text.size();
  sql_.assign(text, 0, whole ? length : 0);
  return whole ? 0 : -1;
}

QOL_Db_Command& QOL_Db_Command::operator<<(std::string_view text) {
  sql_ += text;
  return *this;
}

QOL_Db_Command& QOL_Db_Command::operator<<(double number) {
  char text[320];  // the largest number has 309 digits before the decimal point
  sql_.append(text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 6).ptr);
  return *this;
}

int QOL_Db_Command::get_sql(char* buffer, size_t* length) const {
  if (!buffer || *length <= sql_.size()) return -1;
  *length = sql_.copy(buffer, *length);
  return 0;
}

int QOL_Db_Command::execute(uint64_t* affected_rows, uint64_t* insert_id) {
  return execute(affected_rows, insert_id, nullptr, false);
}

int QOL_Db_Command::execute(uint64_t* affected_rows, QOL_Db_Result* result) {
  return execute(affected_rows, nullptr, result, true);
}

int QOL_Db_Command::execute(QOL_Db_Result* result) {
  return execute(nullptr, nullptr, result, false);
}

int QOL_Db_Command::execute(uint64_t* affected_rows, uint64_t* insert_id, QOL_Db_Result* result,
                            bool store) {
  MYSQL* const mysql = live_handle();
  if (!mysql || sql_.empty() || mysql_real_query(mysql, sql_.data(), sql_.size()) != 0) return -1;
  if (result) {
    MYSQL_RES* const rows = take_rows(mysql, store);
    if (!rows) return mysql_field_count(mysql) == 0 ? 0 : -1;
    result->attach(rows);
  } else {
    // Nobody wants the rows, but they must be read: before that, the connection takes no other
    // statement.
    mysql_free_result(mysql_use_result(mysql));
  }
  if (affected_rows) *affected_rows = mysql_affected_rows(mysql);
  if (insert_id) *insert_id = mysql_insert_id(mysql);
  return 0;
}

int QOL_Db_Command::next_result(QOL_Db_Result* result, bool store) {
  MYSQL* const mysql = live_handle();
  if (!mysql || mysql_next_result(mysql) != 0) return -1;
  MYSQL_RES* const rows = take_rows(mysql, store);
  if (!rows && mysql_field_count(mysql) != 0) return -1;
  result->attach(rows);
  return 0;
}

MYSQL* QOL_Db_Command::live_handle() const {
  return connection_ && connection_->is_connected() ? connection_->handle() : nullptr;
}
