// If a file of settings or keys can't be read, the library runs without it. That would be wrong if
// memory or file descriptors were only short for a moment. In this case the functions that read
// such files throw: a start fails, and the game can try again, and a reload is repeated a second
// later.
#pragma once

#include <cerrno>
#include <cstdint>
#include <system_error>

namespace kyt_sdk_impl {

inline bool is_shortage(int error) { return error == EMFILE || error == ENFILE || error == ENOMEM; }

// Call this after a function that has failed and set errno. It throws if memory or descriptors were
// short.
inline void throw_if_shortage() {
  if (is_shortage(errno)) throw std::system_error(errno, std::generic_category());
}

// Reads a record from its XML file. Returns 0, or what is wrong with the file.
template <class Record>
int32_t load_settings(Record* record, const char* path) {
  errno = 0;  // a malformed file sets none
  const int32_t result = record->load_from_file(path);
  if (result != 0) throw_if_shortage();
  return result;
}

}  // namespace kyt_sdk_impl
