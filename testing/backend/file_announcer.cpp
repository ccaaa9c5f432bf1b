/*
 * Keeps the announced files by name, and answers each query by comparing the ids it lists with the
 * announced ones. answer() runs on the backend's thread while announce() may run on another, so
 * both lock the mutex in the shared state. A file stays announced after a reply, so it is named
 * again until a query lists its id.
 */
#include "testing/backend/file_announcer.h"

#include "testing/backend/wire_bytes.h"
#include "testing/files/folder_files.h"

FileAnnouncer::FileAnnouncer(StandInBackend& backend, HttpServer& web) : web_(web) {
  backend.answer(kQuery,
                 [state = state_](const WireMessage& query) { return state->answer(query); });
}

void FileAnnouncer::announce(const std::string& name, const std::string& content) {
  const std::string id = id_of(content);
  announce({name, id, web_.serve(id, content)});
}

void FileAnnouncer::announce(const File& file) {
  const std::lock_guard guard(state_->mutex);
  // A later announcement under the same name replaces the earlier one, which is how withdraw()
  // works.
  state_->files[file.name] = file;
}

std::vector<FileAnnouncer::Ids> FileAnnouncer::queries() const {
  const std::lock_guard guard(state_->mutex);
  return state_->queries;
}

std::string FileAnnouncer::reply_body(uint32_t result, uint32_t echo_id,
                                      const std::vector<File>& files) {
  WireWriter body;
  body.number(result).number(echo_id).number(static_cast<uint32_t>(files.size()));
  for (const File& file : files)
    body.record_text(file.name).record_text(file.id).record_text(file.url);
  return body.take();
}

std::string FileAnnouncer::State::answer(const WireMessage& query) {
  WireReader body(query.body, "the query");
  body.text(12);  // the head
  const auto echo_id = body.number<uint32_t>();
  body.record_text();      // who asks
  body.number<uint8_t>();  // from which network
  Ids listed;
  for (auto left = body.number<uint32_t>(); left > 0; --left) {
    const std::string name = body.record_text();
    listed[name] = body.record_text();
  }
  body.expect_end();

  // The query is parsed before this, so a malformed one throws without being recorded.
  const std::lock_guard guard(mutex);
  queries.push_back(listed);
  std::vector<File> news;
  for (const auto& [name, file] : files) {
    // For a file that the query doesn't list, operator[] adds an empty id. A withdrawn file is
    // therefore named only to a library that still lists an id for it. The copy in `queries` is
    // made earlier and stays as it came.
    if (listed[name] != file.id) news.push_back(file);
  }
  return query.reply(kReply, reply_body(0, echo_id, news)).encode();
}
