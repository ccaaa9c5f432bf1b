// QOL_Db_Command builds a statement and runs it on a connection.
//
//   QOL_Db_Command command(&connection);
//   command << "select name from players where level > " << level;
//   if (command.execute(&count, &rows) == 0) ...
//
// Nothing is escaped or quoted here: pass texts from outside through real_escape_string() first.
// Functions with an int result return 0 or -1. The pointers that execute() gets may be null.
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

  // The connection must be connected already. Otherwise, or if it is null, the command doesn't take
  // it, and set_connection() returns -1.
  explicit QOL_Db_Command(QOL_Db_Connection* connection) { set_connection(connection); }
  int set_connection(QOL_Db_Connection* connection);

  // Replace the text of the statement. If the formatted text has more than 65535 characters,
  // set_sql() returns -1 and the text is then empty: half a statement could do something else, such
  // as deleting all rows.
  int set_sql(const char* format, ...) __attribute__((format(printf, 2, 3)));
  void set_text(std::string_view text) { sql_ = text; }

  QOL_Db_Command& operator<<(std::string_view text);
  QOL_Db_Command& operator<<(double number);  // with six decimals
  QOL_Db_Command& operator<<(std::integral auto number) { return *this << std::to_string(number); }

  const std::string& sql() const { return sql_; }

  // Copies the text without a NUL. `*length` is the size of the buffer before the call, and the
  // length of the text afterwards. Returns -1 if the buffer has no room for a NUL as well.
  int get_sql(char* buffer, size_t* length) const;

  // Runs a statement that returns no rows. If it does return rows, they are dropped.
  int execute(uint64_t* affected_rows, uint64_t* insert_id);
  // Runs a query and fetches all its rows.
  int execute(uint64_t* affected_rows, QOL_Db_Result* result);
  // Runs a query. Its rows come from the server while they are read.
  int execute(QOL_Db_Result* result);
  // Runs any statement. With `store`, all rows are fetched now. If there is a `result` but the
  // statement returns no rows, `result` and the numbers stay as they are.
  int execute(uint64_t* affected_rows, uint64_t* insert_id, QOL_Db_Result* result, bool store);

  // If the text has several statements, gives the rows of the next one. Returns -1 after the last
  // statement, and also if the next one fails. Several statements are only allowed on a connection
  // that was made with `multi_statements`.
  int next_result(QOL_Db_Result* result, bool store);

 private:
  MYSQL* live_handle() const;

  QOL_Db_Connection* connection_ = nullptr;
  std::string sql_;
};
