// QOL_Db_Connection: one connection to a MySQL or MariaDB server. Most callers use a handler
// (db_handler.h) instead, which has a connection.
//
// Functions with an int result return 0 or -1, and error_message() usually tells why. If a
// connection that was made with connect() or connect_socket() is lost, the next ping() connects
// again. If the connection has a time-out, its waits can be interrupted (interruption.h).
#pragma once

#include <mariadb/mysql.h>

#include <cstdint>

#include "commlib/qollib/non_copyable.h"

class QOL_Db_Connection : public QOL_NON_Copyable {
 public:
  // Sets up the client library, once in a process. The first connection does this, too. But if
  // there is no memory, the client library ends the process, so a server that runs for months
  // should call this function at its start.
  static void set_up_library();

  QOL_Db_Connection();
  ~QOL_Db_Connection() { mysql_close(&mysql_); }

  // Each of these first closes the old connection. The time-out is in seconds, for connecting and
  // for each read and write; 0 means none. The database may be null.
  int connect(const char* host, const char* user, const char* password, const char* database,
              uint32_t port, uint32_t timeout = 0, bool multi_statements = false);
  int connect_socket(const char* socket, const char* user, const char* password,
                     const char* database, uint32_t timeout = 0, bool multi_statements = false);
  int connect_with_option_file(const char* file, const char* group = nullptr);

  // Sets how long a row may be, for the connections that are made after this call. A longer row
  // breaks the connection. Without this call, a row may have a gigabyte.
  void set_longest_row(size_t bytes) { longest_row_ = bytes; }

  void close();
  bool is_connected() const { return connected_; }

  int ping();
  int select_db(const char* name);
  int autocommit(bool on);
  int commit();
  int rollback();
  const char* stat();  // the server's status as a text, or null

  // Both return the length of the escaped text. `to` must have room for twice `length`, and one
  // byte more. Use real_escape_string() whenever you can: it knows the character set of the
  // connection. escape_string() doesn't, so with GBK a backslash that it writes can become part of
  // a character, and the quote behind it ends the text.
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
  bool begin_anew();  // returns false if there is no memory
  int finish_connect(bool succeeded);

  size_t longest_row_ = 1 << 30;
  MYSQL mysql_{};
  bool connected_ = false;
};
