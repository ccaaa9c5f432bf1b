// Texts that somebody else gave: there may be none, or it may have no end.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <string_view>

namespace kyt_sdk_impl {

inline const char* or_empty(const char* text) { return text ? text : ""; }

// The text in the first `count` bytes of an array. It ends at a NUL but needs none: the array's
// last byte is taken for one.
template <class Byte, size_t size>
std::string_view text_in(const Byte (&array)[size], size_t count = size) {
  const char* const text = reinterpret_cast<const char*>(array);
  return {text, strnlen(text, std::min(count, size - 1))};
}

}  // namespace kyt_sdk_impl
