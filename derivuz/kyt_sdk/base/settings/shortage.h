// A file of settings or keys that can't be read counts for nothing. That would be wrong for good
// where only memory or descriptors were short, so then it is an exception: a start fails and the
// game can try again, and a reload is repeated a second later.
#pragma once

#include <cerrno>
#include <cstdint>
#include <system_error>

namespace kyt_sdk_impl {

inline bool is_shortage(int error) { return error == EMFILE || error == ENFILE || error == ENOMEM; }

// After a call that failed.
inline void throw_if_shortage() {
  if (is_shortage(errno)) throw std::system_error(errno, std::generic_category());
}

// A record out of its XML file. 0, or what is wrong with the file.
template <class Record>
int32_t load_settings(Record* record, const char* path) {
  errno = 0;  // a malformed file sets none
  const int32_t result = record->load_from_file(path);
  if (result != 0) throw_if_shortage();
  return result;
}

}  // namespace kyt_sdk_impl
