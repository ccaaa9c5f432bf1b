// QOL_Db_Connection: one connection to a MySQL or MariaDB server. Most callers want the handler
// (db_handler.h), which has one.
//
// Results are 0 or -1; error_message() says more. A connection that was lost comes back by itself
// with the next ping(). With a time-out, its waits can be interrupted (interruption.h).
#pragma once

#include <mariadb/mysql.h>

#include <cstdint>

#include "commlib/qollib/non_copyable.h"

class QOL_Db_Connection : public QOL_NON_Copyable {
 public:
  // Happens once in a process: with its first connection, or before. The client library ends the
  // process when it finds no memory for it, so a server that runs for months does it at its start.
  static void set_up_library();

  QOL_Db_Connection();
  ~QOL_Db_Connection() { mysql_close(&mysql_); }

  // Each closes the connection before. The time-out is in seconds, for connecting and for each read
  // and write; 0 is none. The database may be null.
  int connect(const char* host, const char* user, const char* password, const char* database,
              uint32_t port, uint32_t timeout = 0, bool multi_statements = false);
  int connect_socket(const char* socket, const char* user, const char* password,
                     const char* database, uint32_t timeout = 0, bool multi_statements = false);
  int connect_with_option_file(const char* file, const char* group = nullptr);

  // From the next connection on, one breaks that brings a longer row. At first that is a gigabyte.
  void set_longest_row(size_t bytes) { longest_row_ = bytes; }

  void close();
  bool is_connected() const { return connected_; }

  int ping();
  int select_db(const char* name);
  int autocommit(bool on);
  int commit();
  int rollback();
  const char* stat();  // the server's status; null when it doesn't tell

  // `to` holds twice the length, and one more. They give the length that they wrote.
  static size_t escape_string(char* to, const char* from, size_t length);
  size_t real_escape_string(char* to, const char* from, size_t length);

  const char* error_message() { return mysql_error(&mysql_); }
  unsigned error_code() { return mysql_errno(&mysql_); }

  MYSQL* handle() { return &mysql_; }

 private:
  struct Server {
    const char* host;
    uint32_t port;
    const char* socket;
  };
  int connect_to(Server server, const char* user, const char* password, const char* database,
                 uint32_t timeout, bool multi_statements);
  bool begin_anew();  // false without memory

  size_t longest_row_ = 1 << 30;
  MYSQL mysql_{};
  bool connected_ = false;
};
