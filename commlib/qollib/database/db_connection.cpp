#include "commlib/qollib/database/db_connection.h"

#include <cerrno>
#include <mutex>

#include "commlib/qollib/os/net/socket.h"
#include "commlib/qollib/os/net/socket_wait.h"
#include "commlib/qollib/os/process.h"

namespace {

// The client library calls this function instead of its own wait, which can't be interrupted. Each
// connect by TCP waits here, also when the client library connects again by itself. So its socket
// is kept from child processes here. A Unix socket may need no wait: see finish_connect().
int wait_for_server(my_socket socket, my_bool to_read, int milliseconds) {
  QOL_OS::close_on_exec(socket);
  QOL_Time_Value timeout{std::chrono::milliseconds(milliseconds)};
  const int ready = QOL_OS::wait_socket_ready(socket, milliseconds > 0 ? &timeout : nullptr,
                                              to_read ? QOL_OS::kReadable : QOL_OS::kWritable);
  if (ready == 0) errno = ETIMEDOUT;  // the client library doesn't know kTimedOut
  return ready;
}

int result_of(bool succeeded) { return succeeded ? 0 : -1; }

}  // namespace

void QOL_Db_Connection::set_up_library() {
  // mysql_library_init() makes the whole process ignore SIGPIPE. The client library doesn't need
  // that, so the process keeps its own setting.
  static std::once_flag started;
  std::call_once(started, QOL_OS::keeping_signal, SIGPIPE,
                 [] { mysql_library_init(0, nullptr, nullptr); });
}

QOL_Db_Connection::QOL_Db_Connection() {
  set_up_library();
  mysql_init(&mysql_);
}

int QOL_Db_Connection::connect(const char* host, const char* user, const char* password,
                               const char* database, uint32_t port, uint32_t timeout,
                               bool multi_statements) {
  return connect_to({host, port, nullptr}, user, password, database, timeout, multi_statements);
}

int QOL_Db_Connection::connect_socket(const char* socket, const char* user, const char* password,
                                      const char* database, uint32_t timeout,
                                      bool multi_statements) {
  return connect_to({nullptr, 0, socket}, user, password, database, timeout, multi_statements);
}

int QOL_Db_Connection::connect_to(Server server, const char* user, const char* password,
                                  const char* database, uint32_t timeout, bool multi_statements) {
  if (!begin_anew() || (!server.host && !server.socket)) return -1;
  if (timeout != 0) {
    for (const auto option :
         {MYSQL_OPT_CONNECT_TIMEOUT, MYSQL_OPT_READ_TIMEOUT, MYSQL_OPT_WRITE_TIMEOUT}) {
      mysql_options(&mysql_, option, &timeout);
    }
  }
  const my_bool on = 1, off = 0;
  mysql_options(&mysql_, MYSQL_OPT_RECONNECT, &on);
  // The server may have no TLS. Some versions of the client library check certificates unless they
  // are told otherwise, and then ask for TLS even if it isn't enforced.
  mysql_options(&mysql_, MYSQL_OPT_SSL_ENFORCE, &off);
  mysql_options(&mysql_, MYSQL_OPT_SSL_VERIFY_SERVER_CERT, &off);
  connected_ = mysql_real_connect(&mysql_, server.host, user, password, database, server.port,
                                  server.socket, multi_statements ? CLIENT_MULTI_STATEMENTS : 0);
  return finish_connect(connected_);
}

int QOL_Db_Connection::connect_with_option_file(const char* file, const char* group) {
  if (!begin_anew()) return -1;
  if (mysql_options(&mysql_, MYSQL_READ_DEFAULT_FILE, file) != 0) return -1;
  if (group && mysql_options(&mysql_, MYSQL_READ_DEFAULT_GROUP, group) != 0) return -1;
  connected_ = mysql_real_connect(&mysql_, nullptr, nullptr, nullptr, nullptr, 0, nullptr, 0);
  return finish_connect(connected_);
}

// Keeps the socket of a new connection from child processes. Returns 0 or -1.
int QOL_Db_Connection::finish_connect(bool succeeded) {
  if (succeeded) QOL_OS::close_on_exec(mysql_get_socket(&mysql_));
  return result_of(succeeded);
}

bool QOL_Db_Connection::begin_anew() {
  connected_ = false;
  mysql_close(&mysql_);
  void* const wait = reinterpret_cast<void*>(wait_for_server);
  return mysql_init(&mysql_) && mysql_optionsv(&mysql_, MARIADB_OPT_IO_WAIT, wait) == 0 &&
         mysql_options(&mysql_, MYSQL_OPT_MAX_ALLOWED_PACKET, &longest_row_) == 0;
}

// mysql_close() alone isn't enough: error_message() and others need an initialised MYSQL.
void QOL_Db_Connection::close() { begin_anew(); }

int QOL_Db_Connection::ping() {
  return finish_connect(connected_ && mysql_ping(&mysql_) == 0);  // it may have connected again
}

int QOL_Db_Connection::select_db(const char* name) {
  return result_of(connected_ && mysql_select_db(&mysql_, name) == 0);
}

int QOL_Db_Connection::autocommit(bool on) {
  return result_of(connected_ && mysql_autocommit(&mysql_, on) == 0);
}

int QOL_Db_Connection::commit() { return result_of(connected_ && mysql_commit(&mysql_) == 0); }

int QOL_Db_Connection::rollback() { return result_of(connected_ && mysql_rollback(&mysql_) == 0); }

const char* QOL_Db_Connection::stat() { return connected_ ? mysql_stat(&mysql_) : nullptr; }

size_t QOL_Db_Connection::escape_string(char* to, const char* from, size_t length) {
  return mysql_escape_string(to, from, length);
}

size_t QOL_Db_Connection::real_escape_string(char* to, const char* from, size_t length) {
  return mysql_real_escape_string(&mysql_, to, from, length);
}
