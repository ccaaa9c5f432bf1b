// QOL_Db_Handler runs statements on a MySQL or MariaDB server. It connects when it needs to.
//
//   QOL_Db_Handler database;
//   database.set_server("10.1.2.3", "game", password, 3306, /*connect_now=*/false, 3);
//   QOL_Db_Result rows;
//   if (database.execute_query("select name from game.players", &count, &rows) == 0) ...
//
// Functions with an int result return 0 or -1. Failures are logged, and error_message() returns the
// reason of the last one. Only one thread at a time may use a handler and its results.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "commlib/qollib/database/db_command.h"

class QOL_Db_Handler {
 public:
  // The handler of the process, for programs with one database. It is null at first. The other two
  // functions set a new one and delete the old one.
  static QOL_Db_Handler* instance();
  static QOL_Db_Handler* create_instance();
  static void set_instance(std::unique_ptr<QOL_Db_Handler> handler);

  // Sets the server for the next connection. With `connect_now`, connects at once, unless there is
  // a connection already. The time-out is in seconds; 0 means none. If `character_set` is null, it
  // stays as it is: "utf8" at first.
  int set_server(const char* host, const char* user, const char* password, uint32_t port = 3306,
                 bool connect_now = false, uint32_t timeout = 0,
                 const char* character_set = nullptr);
  // Sets a server on this machine, by the path of its socket. Such connections have no time-out.
  int set_server(const char* socket, const char* user, const char* password, bool connect_now);

  void set_longest_row(size_t bytes) { connection_.set_longest_row(bytes); }

  int connect();  // does nothing if there is a connection
  void disconnect() { connection_.close(); }
  bool is_connected() const { return connection_.is_connected(); }

  // If `length` is 0, the statement ends with a NUL. If `sql` is null, the last statement runs
  // again. execute() is for statements without rows; execute_query() fetches all rows of a query.
  int execute(const char* sql, uint32_t* affected_rows, uint32_t* insert_id, size_t length = 0);
  int execute_query(const char* sql, uint32_t* affected_rows, QOL_Db_Result* result,
                    size_t length = 0);
  // Like execute_query(), but the rows come from the server while they are read. Read all of them
  // or free the result before you use the handler again or delete it. Freeing the result also reads
  // the remaining rows, unless the handler was disconnected before.
  int execute_query_use(const char* sql, QOL_Db_Result* result, size_t length = 0);

  const char* sql_text() const { return command_.sql().c_str(); }
  const char* error_message() { return connection_.error_message(); }
  unsigned error_code() { return connection_.error_code(); }
  // Writes both into `buffer`, as "[1045]:Access denied ", and returns the code.
  unsigned error_info(char* buffer, size_t size);

  // Connects if necessary, since the text is escaped for the character set of the connection. If
  // is_connected() is false afterwards, don't use the result: a quote in it may end the text.
  size_t real_escape_string(char* to, const char* from, size_t length) {
    connect();
    return connection_.real_escape_string(to, from, length);
  }

 private:
  void prepare(const char* sql, size_t length);
  int log_failure(const char* line_end);

  std::string host_;
  uint32_t port_ = 3306;
  uint32_t timeout_ = 0;
  std::string socket_;  // used if host_ is empty
  std::string user_;
  std::string password_;
  std::string character_set_ = "utf8";

  QOL_Db_Connection connection_;
  QOL_Db_Command command_;
};
