// Copies texts into fields of a fixed size.
#pragma once

#include <cstddef>
#include <cstring>

namespace QOL_LIB {

// Copies `source`, but at most `limit` characters, and writes a NUL behind them: `destination` must
// have room for `limit` + 1 bytes. Returns the number of characters copied.
inline size_t bounded_strcpy(char* destination, const char* source, size_t limit) {
  const size_t length = strnlen(source, limit);
  memcpy(destination, source, length);
  destination[length] = '\0';
  return length;
}

// Copies as much of `source` as the field holds, and a NUL.
//
//   bounded_strcpy(account.text_, name);
template <size_t size>
size_t bounded_strcpy(char (&field)[size], const char* source) {
  return bounded_strcpy(field, source, size - 1);
}

// Copy n bytes between places that don't overlap. Both call memcpy, which is faster than a loop
// over blocks of 16 or 8 bytes.
inline void* copy_blocks16(void* to, const void* from, size_t n) { return memcpy(to, from, n); }
inline void* copy_blocks8(void* to, const void* from, size_t n) { return memcpy(to, from, n); }

}  // namespace QOL_LIB
