// A settings file that can't be read leaves the defaults in force. That would be wrong for good
// where only memory or descriptors were short: the start then fails, and the game can try again.
//
//   errno = 0;
//   if (record.load_from_file(path) != 0) throw_if_shortage();
#pragma once

#include <cerrno>
#include <system_error>

namespace kyt_sdk_impl {

inline bool is_shortage(int error) { return error == EMFILE || error == ENFILE || error == ENOMEM; }

inline void throw_if_shortage() {
  if (is_shortage(errno)) throw std::system_error(errno, std::generic_category());
}

}  // namespace kyt_sdk_impl
