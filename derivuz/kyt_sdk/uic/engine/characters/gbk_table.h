// GbkTable converts between GBK (code page 936) and 16-bit units by two tables. So a conversion
// allocates nothing, and doesn't wait for another one.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

class GbkTable {
 public:
  // Returns the table, which is made from the system's converter on first use and stays until the
  // process ends. Returns null if the converter can't be opened. A later call may succeed: the
  // converter is a file, and the process may have had no descriptor left for it.
  static const GbkTable* get();

  // Returns the character that the two bytes stand for, or 0 if there is none.
  char16_t unit(uint8_t lead, uint8_t trail) const { return units_[lead << 8 | trail]; }

  // Returns the two bytes of a character beyond ASCII, the lead byte in the upper half. Returns 0
  // if GBK doesn't have the character.
  uint16_t bytes(char16_t unit) const { return bytes_[unit]; }

 private:
  bool fill();

  char16_t units_[65536] = {};  // by the two bytes
  uint16_t bytes_[65536] = {};  // by the unit
};

}  // namespace kyt_sdk_impl
