// Copies bytes that somebody else gave as a text into a place of a fixed size.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace kyt_sdk_impl {

// The text is cut where it doesn't fit, and always ends with a NUL; `*text_length` is its
// length up to the first one. -1, with nothing written, without bytes or a place for them.
inline int32_t kyt_sdk_bounded_copy(const void* bytes, uint32_t length, char* text,
                                    uint32_t* text_length, uint32_t size) {
  if (!bytes || !text || size == 0) return -1;
  const uint32_t copied = std::min(length, size - 1);
  memcpy(text, bytes, copied);
  text[copied] = '\0';
  *text_length = static_cast<uint32_t>(strlen(text));
  return 0;
}

}  // namespace kyt_sdk_impl
