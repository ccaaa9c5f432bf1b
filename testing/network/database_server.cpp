/*
 * Runs a MariaDB server as a child process, and talks to it through the command-line client. The
 * constructor puts the data files in place, starts the server and creates the database and the
 * account. Statements go through try_to_run(), which passes them in the file "input" and collects
 * the answer in "output", so two calls on one object mustn't overlap. start() uses the same call
 * to find out whether the server answers. After stop(), start() finds the same data, address and
 * port again.
 */
#include "testing/network/database_server.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/file/file.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"

namespace {

// These options make the server small and quick. Its data needn't survive a crash.
std::string options(const std::string& folder) {
  // --no-defaults must stay first, as MariaDB's programs accept it only as the first option.
  return " --no-defaults --datadir=" + folder + "/data --tmpdir=" + folder +
         " --skip-innodb --default-storage-engine=Aria --debug-no-sync --skip-name-resolve"
         " --aria-pagecache-buffer-size=4M --key-buffer-size=1M";
}

std::string output_in(const std::string& folder, const char* file) {
  std::string text;
  QOL_OS::read_whole_file(folder + file, &text);
  return text;
}

// MariaDB takes seconds to make the files of a new server. The first test that needs a server keeps
// a copy of them in the build tree, for all others.
void install(const std::string& folder) {
  namespace fs = std::filesystem;
  const fs::path kept = EMPTY_DATABASE;
  if (fs::exists(kept)) return fs::copy(kept, folder + "/data", fs::copy_options::recursive);

  const std::string command = "mariadb-install-db" + options(folder) +
                              " --skip-test-db --auth-root-authentication-method=normal >" +
                              folder + "/log 2>&1";
  if (std::system(command.c_str()) != 0) throw std::runtime_error(output_in(folder, "/log"));
  // The copy is made under a name of this process, such as ".4711" at the end for process 4711,
  // and then renamed in one step. So another test finds either no kept folder or a complete one.
  const fs::path copy = kept.native() + "." + std::to_string(getpid());
  fs::copy(folder + "/data", copy, fs::copy_options::recursive);
  // The rename fails if another test has been faster.
  if (QOL_OS::rename(copy.native(), kept.native()) != 0) fs::remove_all(copy);
}

}  // namespace

DatabaseServer::DatabaseServer() : folder_(QOL_OS::native_path("C:\\database")) {
  // The folder must exist before install(): fs::copy() makes "data" but not its parent, and the
  // shell opens the log before it runs the command.
  write_files(folder_, {{"log", ""}});
  install(folder_);
  start();
  run("create database game character set utf8mb4;"
      "create user game identified by 'secret'; grant all on game.* to game");
}

void DatabaseServer::start() {
  // Because of the exec, the server takes the place of the shell. So process_ signals and waits
  // for the server itself.
  const std::string command = "PATH=$PATH:/usr/sbin; exec mariadbd" + options(folder_) +
                              " --user=root --socket=" + socket() + " --bind-address=" + ip() +
                              " --port=" + std::to_string(port()) + " >" + folder_ + "/log 2>&1";
  // emplace() first destroys the former ChildProcess, which kills it if it still runs. execl()
  // returns only on failure, and its -1 then becomes exit code 255.
  process_.emplace([&] { return execl("/bin/sh", "sh", "-c", command.c_str(), nullptr); });
  if (!eventually([&] { return access(socket().c_str(), F_OK) == 0 && try_to_run("do 1"); })) {
    throw std::runtime_error(output_in(folder_, "/log"));
  }
}

void DatabaseServer::stop() {
  run("shutdown");
  // Without this wait, a start() that follows could meet the old server, still holding the port
  // and the data files.
  process_->wait();
}

std::string DatabaseServer::run(const std::string& statements) const {
  if (!try_to_run(statements)) throw std::runtime_error(output_in(folder_, "/output"));
  return output_in(folder_, "/output");
}

bool DatabaseServer::try_to_run(const std::string& statements) const {
  // The statements go through a file because quotes in them, as in 'secret', would otherwise be
  // read by the shell.
  write_files(folder_, {{"input", statements}});
  const std::string client =
      "mariadb --no-defaults --user=root --skip-column-names --default-character-set=utf8mb4"
      " --socket=" +
      socket() + " <" + folder_ + "/input >" + folder_ + "/output 2>&1";
  return std::system(client.c_str()) == 0;
}
