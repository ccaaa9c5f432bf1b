// For texts that come from the game or from a peer: the pointer may be null, or the NUL at the end
// may be missing.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <string_view>

namespace kyt_sdk_impl {

inline const char* or_empty(const char* text) { return text ? text : ""; }

// Returns the text in the first `count` bytes of an array. The text ends at the first NUL. If there
// is none, it ends before the array's last byte.
template <class Byte, size_t size>
std::string_view text_in(const Byte (&array)[size], size_t count = size) {
  const char* const text = reinterpret_cast<const char*>(array);
  return {text, strnlen(text, std::min(count, size - 1))};
}

}  // namespace kyt_sdk_impl
