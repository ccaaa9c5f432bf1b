// DatabaseServer: a real MariaDB on a loopback address of its own, with its files in the drive
// root.
//
//   const TempRoot root;
//   DatabaseServer server;
//   server.run("create table game.words (word text)");
//
// It has the database "game", and the account "game" with the password "secret".
#pragma once

#include <optional>
#include <string>

#include "testing/network/loopback_tcp.h"
#include "testing/process/child_process.h"

class DatabaseServer {
 public:
  DatabaseServer();

  std::string ip() const { return address_.ip_text(); }
  uint16_t port() const { return address_.port(); }
  std::string socket() const { return folder_ + "/socket"; }

  // Runs the statements as the database's administrator. Returns what they print, and throws if one
  // fails.
  std::string run(const std::string& statements) const;

  void stop();
  void start();

 private:
  bool try_to_run(const std::string& statements) const;

  const QOL_Sockaddr_In address_ = LoopbackAddress().address();
  const std::string folder_;
  std::optional<ChildProcess> process_;
};
