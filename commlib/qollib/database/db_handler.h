// QOL_Db_Handler runs statements on a MySQL or MariaDB server, and connects whenever it has to.
//
//   QOL_Db_Handler database;
//   database.set_server("10.1.2.3", "game", password, 3306, /*connect_now=*/false, 3);
//   QOL_Db_Result rows;
//   if (database.execute_query("select name from game.players", &count, &rows) == 0) ...
//
// Results are 0 or -1; failures are logged, and error_message() tells them again. A handler and its
// results belong to one thread at a time.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "commlib/qollib/database/db_command.h"

class QOL_Db_Handler {
 public:
  // The process's own, for programs with one database. Both setters delete the one before.
  static QOL_Db_Handler* instance();  // null until then
  static QOL_Db_Handler* create_instance();
  static void set_instance(std::unique_ptr<QOL_Db_Handler> handler);

  // For the next connection. The time-out is in seconds; 0 is none. The character set is "utf8"
  // until another is given.
  int set_server(const char* host, const char* user, const char* password, uint32_t port = 3306,
                 bool connect_now = false, uint32_t timeout = 0,
                 const char* character_set = nullptr);
  int set_server(const char* socket, const char* user, const char* password, bool connect_now);

  void set_longest_row(size_t bytes) { connection_.set_longest_row(bytes); }

  int connect();  // 0 when it is connected already
  void disconnect() { connection_.close(); }
  bool is_connected() const { return connection_.is_connected(); }

  // A length of 0: the statement ends with a NUL. A null statement is the last one again.
  int execute(const char* sql, uint32_t* affected_rows, uint32_t* insert_id, size_t length = 0);
  int execute_query(const char* sql, uint32_t* affected_rows, QOL_Db_Result* result,
                    size_t length = 0);
  // The rows come from the server as they are read. Read the last one, or free the result, before
  // anything else is done with the handler. Freeing reads the rest too, unless it is disconnected.
  int execute_query_use(const char* sql, QOL_Db_Result* result, size_t length = 0);

  const char* sql_text() const { return command_.sql().c_str(); }
  const char* error_message() { return connection_.error_message(); }
  unsigned error_code() { return connection_.error_code(); }
  unsigned error_info(char* buffer, size_t size);  // both, as "[1045]:Access denied "

  size_t real_escape_string(char* to, const char* from, size_t length) {
    return connection_.real_escape_string(to, from, length);
  }

 private:
  void prepare(const char* sql, size_t length);
  int log_failure(const char* line_end);

  std::string host_;
  uint32_t port_ = 3306;
  uint32_t timeout_ = 0;
  std::string socket_;  // counts when there is no host
  std::string user_;
  std::string password_;
  std::string character_set_ = "utf8";

  QOL_Db_Connection connection_;
  QOL_Db_Command command_;
};
