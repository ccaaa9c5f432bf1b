// GBK (code page 936) and 16-bit units, both ways, from tables: no conversion waits
// for another or allocates.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

class GbkTable {
 public:
  // Made on first use from the system's converter, and good for the process's life. Null while that
  // can't be had: it is a file of its own, for which a descriptor may be lacking just then.
  static const GbkTable* get();

  // What the two bytes stand for; 0 for nothing.
  char16_t unit(uint8_t lead, uint8_t trail) const { return units_[lead << 8 | trail]; }

  // The two bytes of a character beyond ASCII, lead first; 0 when GBK doesn't have it.
  uint16_t bytes(char16_t unit) const { return bytes_[unit]; }

 private:
  bool fill();

  char16_t units_[65536] = {};
  uint16_t bytes_[65536] = {};
};

}  // namespace kyt_sdk_impl
