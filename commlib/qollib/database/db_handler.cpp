/*
 * Keeps the settings of one server and runs statements on a connection that is made when it is
 * first needed. Each of the three execute functions goes through prepare(), which checks or makes
 * the connection and stores the text in command_. The command then runs that text, and a failure
 * ends in log_failure(). An open connection keeps its old server after set_server(), even with
 * connect_now, until disconnect() is called.
 */
#include "commlib/qollib/database/db_handler.h"

#include <cstdio>

#include "commlib/qollib/log.h"
#include "commlib/qollib/thread/process_wide.h"

using TheHandler = QOL_LIB::ProcessWide<QOL_Db_Handler>;

QOL_Db_Handler* QOL_Db_Handler::instance() { return TheHandler::find(); }

QOL_Db_Handler* QOL_Db_Handler::create_instance() {
  set_instance(std::make_unique<QOL_Db_Handler>());
  return instance();
}

void QOL_Db_Handler::set_instance(std::unique_ptr<QOL_Db_Handler> handler) {
  TheHandler::replace(std::move(handler));
}

int QOL_Db_Handler::set_server(const char* host, const char* user, const char* password,
                               uint32_t port, bool connect_now, uint32_t timeout,
                               const char* character_set) {
  host_ = host;
  user_ = user;
  password_ = password;
  port_ = port;
  timeout_ = timeout;
  if (character_set) character_set_ = character_set;
  return connect_now ? connect() : 0;
}

int QOL_Db_Handler::set_server(const char* socket, const char* user, const char* password,
                               bool connect_now) {
  socket_ = socket;
  // The empty host makes connect() choose the socket. Port and time-out keep their values, but
  // connect() passes neither on for a socket.
  return set_server("", user, password, port_, connect_now, timeout_);
}

int QOL_Db_Handler::connect() {
  if (is_connected()) return 0;
  const char* const user = user_.c_str();
  const char* const password = password_.c_str();
  const char* const socket = socket_.empty() ? nullptr : socket_.c_str();
  const int result =
      host_.empty() ? connection_.connect_socket(socket, user, password, nullptr)
                    : connection_.connect(host_.c_str(), user, password, nullptr, port_, timeout_);
  if (result != 0) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] DB Error : [%u]:%s.", error_code(),
            error_message());
    return -1;
  }
  // The command refuses a connection that isn't connected yet, so it gets this one only now.
  // Connecting starts from a fresh MYSQL, which is why the character set is set again after each
  // connect.
  command_.set_connection(&connection_);
  mysql_set_character_set(connection_.handle(), character_set_.c_str());
  return 0;
}

int QOL_Db_Handler::execute(const char* sql, uint32_t* affected_rows, uint32_t* insert_id,
                            size_t length) {
  prepare(sql, length);
  uint64_t rows = 0, id = 0;
  // If this fails, the caller's numbers stay untouched.
  if (command_.execute(&rows, &id) != 0) return log_failure("");
  if (affected_rows) *affected_rows = static_cast<uint32_t>(rows);
  if (insert_id) *insert_id = static_cast<uint32_t>(id);
  return 0;
}

int QOL_Db_Handler::execute_query(const char* sql, uint32_t* affected_rows, QOL_Db_Result* result,
                                  size_t length) {
  prepare(sql, length);
  // If the statement is no query, the command leaves `rows` as it is, and so the caller's number.
  uint64_t rows = affected_rows ? *affected_rows : 0;
  if (command_.execute(&rows, result) != 0) return log_failure(".");
  if (affected_rows) *affected_rows = static_cast<uint32_t>(rows);
  return 0;
}

int QOL_Db_Handler::execute_query_use(const char* sql, QOL_Db_Result* result, size_t length) {
  prepare(sql, length);
  return command_.execute(result) == 0 ? 0 : log_failure("");
}

unsigned QOL_Db_Handler::error_info(char* buffer, size_t size) {
  std::snprintf(buffer, size, "[%u]:%s ", error_code(), error_message());
  return error_code();
}

// Connects if necessary, and sets the statement. If the server can't be reached, the statement
// fails later.
void QOL_Db_Handler::prepare(const char* sql, size_t length) {
  // is_connected() only tells that an earlier connect succeeded. The ping finds out whether the
  // server is still there, and may connect again. Rows left over from execute_query_use() must be
  // read or freed by then.
  if (is_connected()) {
    connection_.ping();
  } else {
    connect();
  }
  if (sql) command_.set_text(length > 0 ? std::string_view(sql, length) : sql);
}

// Call this right after the failure: another call on the connection may replace the error. The
// result is -1, so callers can return it directly.
int QOL_Db_Handler::log_failure(const char* line_end) {
  QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] DB Error:[%u]:[%s]. SQL:%s%s", error_code(),
          error_message(), sql_text(), line_end);
  return -1;
}
