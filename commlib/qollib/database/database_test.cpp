// Tests the handler, and the classes that it uses, with a real server.
#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>

#include <future>

#include "commlib/qollib/database/db_handler.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/network/database_server.h"

// Some versions of the client library check certificates unless they are told otherwise. While this
// is 1, the mysql_init() below makes the installed version behave like them.
static my_bool checks_certificates = 0;

extern "C" MYSQL* mysql_init(MYSQL* mysql) {
  static const auto init = reinterpret_cast<decltype(&mysql_init)>(dlsym(RTLD_NEXT, "mysql_init"));
  mysql = init(mysql);
  if (checks_certificates)
    mysql_options(mysql, MYSQL_OPT_SSL_VERIFY_SERVER_CERT, &checks_certificates);
  return mysql;
}

namespace {

std::string first_field(QOL_Db_Handler& database, const char* sql) {
  QOL_Db_Result rows;
  std::string text;
  if (database.execute_query(sql, nullptr, &rows) != 0) return database.error_message();
  rows.fetch_row_next();
  rows >> text;
  return text;
}

class Database : public testing::Test {
 protected:
  Database() {
    EXPECT_EQ(database_.set_server(server_.ip().c_str(), "game", "secret", server_.port(), true, 3,
                                   "gbk"),
              0);
  }

  const TempRoot root_;
  DatabaseServer server_;
  QOL_Db_Handler database_;
  QOL_Db_Result rows_;
};

TEST_F(Database, RunsStatementsAndReportsFailures) {
  uint32_t count = 0, id = 0;
  server_.run(
      "create table game.players (id int auto_increment key, name text) auto_increment = 7");
  EXPECT_EQ(database_.execute("insert game.players (name) values ('Ann'), ('Bob')", &count, &id),
            0);
  EXPECT_EQ(count, 2u);
  EXPECT_EQ(id, 7u);
  EXPECT_EQ(database_.execute(nullptr, &count, &id), 0) << "runs the last statement again";
  EXPECT_EQ(id, 9u);

  EXPECT_EQ(database_.execute_query("update game.players set name = id", &count, &rows_), 0);
  EXPECT_FALSE(rows_.fetch_row_next());
  EXPECT_EQ(database_.execute_query("select * from game.players; no more", &count, &rows_, 26), 0);
  EXPECT_EQ(count, 4u);
  EXPECT_EQ(rows_.seek_row(4), -1);
  EXPECT_EQ(rows_.seek_row(2), 0);
  rows_ >> id;
  EXPECT_EQ(id, 9u);

  EXPECT_EQ(database_.execute_query_use(nullptr, &rows_), 0);
  for (count = 0; rows_.fetch_row_next();) ++count;
  EXPECT_EQ(count, 4u);

  EXPECT_EQ(database_.execute("analyze table game.players", nullptr, nullptr), 0);
  EXPECT_EQ(first_field(database_, "select 1"), "1")
      << "nobody read the rows of the last statement";

  char escaped[16];
  EXPECT_EQ(std::string(escaped, database_.real_escape_string(escaped, "a'b", 3)), "a\\'b");

  const LogLines log;
  EXPECT_EQ(database_.execute("", nullptr, nullptr), -1);
  EXPECT_EQ(database_.execute_query("select 1; select 2", nullptr, &rows_), -1)
      << "only one statement is allowed";
  EXPECT_EQ(database_.execute_query("select * from game.none", nullptr, &rows_), -1);
  EXPECT_EQ(log.lines().at(2),
            "4 [TAG:][qollib] DB Error:[1146]:[Table 'game.none' doesn't exist]. "
            "SQL:select * from game.none.");
  EXPECT_EQ(database_.error_info(escaped, sizeof(escaped)), 1146u);
  EXPECT_STREQ(escaped, "[1146]:Table 'g");
}

TEST_F(Database, ReadsFieldsInTurnAndByName) {
  ASSERT_EQ(database_.execute_query(
                "select -42, 18446744073709551615, 1.5, null, null, 'x', 'a\\0b' Bytes, "
                "'too long', 'too long', 7 last",
                nullptr, &rows_),
            0);
  EXPECT_FALSE(rows_.field("last")) << "there is no current row yet";
  ASSERT_TRUE(rows_.fetch_row_next());

  short negative = 0;
  unsigned long long largest = 0;
  double fraction = 0;
  int null_number = 1, no_number = 1;
  std::string null_text = "?", bytes;
  rows_ >> negative >> largest >> fraction >> null_number >> null_text >> no_number >> bytes;
  EXPECT_EQ(std::tie(negative, largest, fraction, null_number, null_text, no_number, bytes),
            std::tuple(-42, ~0ull, 1.5, 0, "", 0, std::string("a\0b", 3)));

  char buffer[] = "......";
  EXPECT_EQ(rows_.read_text(buffer, 4), 3u);
  EXPECT_STREQ(buffer, "too");
  EXPECT_EQ(rows_.read_bytes(buffer, 5), 5u);
  EXPECT_STREQ(buffer, "too l.");

  int last = 0, last_again = 0;
  unsigned last_once_more = 0, past_the_last = 1;
  rows_ >> last >> last_again >> last_once_more >> past_the_last >> bytes;
  EXPECT_EQ(std::tie(last, last_again, last_once_more, past_the_last, bytes),
            std::tuple(7, 7, 7u, 0u, ""));

  EXPECT_EQ(rows_.field("BYTES")->length, 3u);
  EXPECT_EQ(rows_.field("last")->type, MYSQL_TYPE_LONG);
  EXPECT_EQ(rows_.copy_field("bytes", buffer, 1), 0);
  EXPECT_STREQ(buffer, "aoo l.");
  EXPECT_EQ(rows_.display_length("last"), 1);
  EXPECT_EQ(rows_.display_length("none"), -1);
  EXPECT_EQ(rows_.copy_field("none", buffer, 1), -1);
}

TEST_F(Database, ComesBackWithItsCharacterSetAfterARestart) {
  server_.stop();
  EXPECT_EQ(database_.execute("do 1", nullptr, nullptr), -1);
  server_.start();
  EXPECT_EQ(first_field(database_, "select @@character_set_results"), "gbk");
}

TEST_F(Database, EscapesForTheCharacterSetOfTheNextConnection) {
  database_.disconnect();
  // In GBK, these two bytes are no character, so both are escaped. In other character sets, only
  // the quote would be, and the server would take the first byte and the backslash for a character.
  char escaped[8];
  EXPECT_EQ(std::string(escaped, database_.real_escape_string(escaped, "\xBF'", 2)), "\\\xBF\\'");
}

TEST_F(Database, ConnectsBySocketAndWithAnOptionFile) {
  QOL_Db_Handler by_socket;
  EXPECT_EQ(by_socket.set_server(server_.socket().c_str(), "game", "secret", true), 0);
  EXPECT_EQ(first_field(by_socket, "select @@character_set_results"), "utf8mb3");

  QOL_Db_Connection connection;
  for (int i = 0; i < 100; ++i) {  // now and then, the client library needs no wait to connect
    EXPECT_EQ(connection.connect_socket(server_.socket().c_str(), "game", "secret", "game"), 0);
    EXPECT_EQ(fcntl(mysql_get_socket(connection.handle()), F_GETFD), FD_CLOEXEC);
  }
  write_files(root_.path(),
              {{"my.cnf", "[ours]\nuser=game\npassword=secret\nsocket=" + server_.socket()}});
  EXPECT_EQ(connection.connect_with_option_file((root_.path() + "/my.cnf").c_str(), "ours"), 0);
  EXPECT_EQ(connection.select_db("game"), 0);
  EXPECT_EQ(connection.select_db("none"), -1);
}

TEST_F(Database, ConnectsWithoutTlsWhereTheClientLibraryChecksCertificates) {
  checks_certificates = 1;
  QOL_Db_Connection connection;
  EXPECT_EQ(connection.connect(server_.ip().c_str(), "game", "secret", "game", server_.port()), 0)
      << connection.error_message();
  checks_certificates = 0;
}

TEST_F(Database, RunsSeveralStatementsOfOneCommand) {
  QOL_Db_Connection connection;
  ASSERT_EQ(
      connection.connect(server_.ip().c_str(), "game", "secret", "game", server_.port(), 3, true),
      0);
  QOL_Db_Command command(&connection);
  command << "select " << 1 << "; do 2; select " << 0.25;
  EXPECT_EQ(command.execute(nullptr, &rows_), 0);
  EXPECT_EQ(command.next_result(&rows_, true), 0);
  EXPECT_EQ(rows_.field_count(), 0u);
  EXPECT_EQ(command.next_result(&rows_, true), 0);
  ASSERT_TRUE(rows_.fetch_row_next());
  EXPECT_STREQ(rows_.field("0.250000")->text, "0.250000");
  EXPECT_EQ(command.next_result(&rows_, true), -1);
  connection.close();
  EXPECT_EQ(command.execute(nullptr, &rows_), -1);
}

TEST_F(Database, AConnectionTakesTransactionsUntilItIsClosed) {
  QOL_Db_Connection connection;
  ASSERT_EQ(connection.connect(server_.ip().c_str(), "game", "secret", "game", server_.port(), 3),
            0);
  EXPECT_EQ(fcntl(mysql_get_socket(connection.handle()), F_GETFD), FD_CLOEXEC);
  EXPECT_TRUE(std::string(connection.stat()).starts_with("Uptime"));
  EXPECT_EQ(connection.autocommit(false), 0);
  EXPECT_EQ(connection.commit(), 0);
  EXPECT_EQ(connection.rollback(), 0);
  connection.close();
  EXPECT_EQ(connection.ping(), -1);
}

TEST(DatabaseWithoutServer, RefusesWhatCannotWork) {
  QOL_Db_Handler nowhere;
  EXPECT_EQ(nowhere.connect(), -1);
  EXPECT_EQ(nowhere.execute("do 1", nullptr, nullptr), -1);

  QOL_Db_Command command;
  EXPECT_EQ(command.set_sql("do %d", 1), 0);
  char text[5];
  size_t room = 4;
  EXPECT_EQ(command.get_sql(text, &room), -1);
  room = 5;
  EXPECT_EQ(command.get_sql(text, &room), 0);
  EXPECT_EQ(std::string(text, room), "do 1");
  EXPECT_EQ(command.set_sql("delete from players%65530s", "where id = 1"), -1);
  EXPECT_EQ(command.sql(), "");
}

TEST(DatabaseWithoutServer, WaitsUntilTheTimeOutOrAnInterruption) {
  const LoopbackListener mute;
  const SilentAddress silent;
  for (const QOL_Sockaddr_In& address : {mute.address(), silent.address()}) {
    const auto connect = [&](uint32_t timeout) {
      return QOL_Db_Handler().set_server(address.ip_text().c_str(), "game", "", address.port(),
                                         true, timeout);
    };
    std::atomic<bool> ending{false};
    auto patient = std::async(std::launch::async, [&] {
      const QOL_OS::InterruptibleScope scope(ending);
      return connect(3600);
    });
    EXPECT_EQ(connect(1), -1);
    ending = true;
    EXPECT_EQ(patient.get(), -1);
  }
}

TEST(DatabaseWithoutServer, LeavesTheSignalsOfTheProcessAlone) {
  signal(SIGPIPE, SIG_DFL);
  const LoopbackAddress nobody;
  QOL_Db_Handler().set_server(nobody.address().ip_text().c_str(), "", "", nobody.address().port(),
                              true, 1);
  EXPECT_EQ(signal(SIGPIPE, SIG_DFL), SIG_DFL);
}

}  // namespace
