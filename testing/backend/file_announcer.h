// FileAnnouncer plays the backend's configuration service: it tells the library which files it
// should have, and where they are.
//
//   StandInBackend backend;
//   HttpServer web;
//   FileAnnouncer files(backend, web);
//   files.announce("vocabulary.txt", "12 bad 1\n");
//   clock.advance(std::chrono::seconds(30));  // the library asks every half a minute
//
// The query lists the files that the library has, each with its id. The reply lists the announced
// files whose id in the query is another one, or missing.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "testing/backend/stand_in_backend.h"
#include "testing/network/http_server.h"

class FileAnnouncer {
 public:
  static constexpr uint32_t kQuery = 55450000;
  static constexpr uint32_t kReply = 55450001;

  struct File {
    std::string name;
    std::string id;  // empty: the file is withdrawn
    std::string url;
  };
  using Ids = std::map<std::string, std::string>;  // by name

  FileAnnouncer(StandInBackend& backend, HttpServer& web);

  // Puts the file on the web server, and announces it.
  void announce(const std::string& name, const std::string& content);

  // Announces just what `file` says, also a wrong id or URL.
  void announce(const File& file);
  void withdraw(const std::string& name) { announce({name, "", ""}); }

  // What each query so far listed.
  std::vector<Ids> queries() const;

  // The body of a reply, written byte by byte.
  static std::string reply_body(uint32_t result, uint32_t echo_id, const std::vector<File>& files);

 private:
  struct State {
    std::string answer(const WireMessage& query);

    std::mutex mutex;
    std::map<std::string, File> files;
    std::vector<Ids> queries;
  };

  HttpServer& web_;
  // Shared with the backend's answer, since the backend may exist longer than this object.
  const std::shared_ptr<State> state_ = std::make_shared<State>();
};
