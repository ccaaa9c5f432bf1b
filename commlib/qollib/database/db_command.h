// QOL_Db_Command assembles a statement and runs it on a connection.
//
//   QOL_Db_Command command(&connection);
//   command << "select name from players where level > " << level;
//   if (command.execute(&count, &rows) == 0) ...
//
// Nothing is escaped or quoted here: texts from outside go through real_escape_string() first.
// Results are 0 or -1. Outputs may be null.
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

#include "commlib/qollib/database/db_connection.h"
#include "commlib/qollib/database/db_result.h"

class QOL_Db_Command {
 public:
  QOL_Db_Command() = default;
  explicit QOL_Db_Command(QOL_Db_Connection* connection) { set_connection(connection); }

  // Only one that is connected is taken.
  int set_connection(QOL_Db_Connection* connection);

  // Replace the text. A formatted one of more than 65535 characters fails and leaves none, since
  // half a statement may mean something else.
  int set_sql(const char* format, ...) __attribute__((format(printf, 2, 3)));
  void set_text(std::string_view text) { sql_ = text; }

  QOL_Db_Command& operator<<(std::string_view text);
  QOL_Db_Command& operator<<(double number);  // with six decimals
  QOL_Db_Command& operator<<(std::integral auto number) { return *this << std::to_string(number); }

  const std::string& sql() const { return sql_; }
  int get_sql(char* buffer, size_t* length) const;  // without a NUL, but there must be room for it

  // A statement without rows. Should it give some, they are dropped.
  int execute(uint64_t* affected_rows, uint64_t* insert_id);
  // A query, whose rows are all fetched now.
  int execute(uint64_t* affected_rows, QOL_Db_Result* result);
  // A query, whose rows come from the server as they are read.
  int execute(QOL_Db_Result* result);
  // A statement that has no rows to give leaves the result and the outputs as they are.
  int execute(uint64_t* affected_rows, uint64_t* insert_id, QOL_Db_Result* result, bool store);

  // The rows of the next one of several statements; -1 after the last.
  int next_result(QOL_Db_Result* result, bool store);

 private:
  MYSQL* live_handle() const;

  QOL_Db_Connection* connection_ = nullptr;
  std::string sql_;
};
