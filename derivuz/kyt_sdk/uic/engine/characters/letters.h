// ASCII letters among 16-bit units, whatever the host's locale.
#pragma once

namespace kyt_sdk_impl {

inline bool is_letter(char16_t unit) { return static_cast<char16_t>((unit | 32) - 'a') < 26; }

inline char16_t lower_case(char16_t unit) {
  return static_cast<char16_t>(unit - 'A') < 26 ? unit + 32 : unit;
}

// Returns the ASCII character of a full-width form, such as 'A' for U+FF21. Other units above
// U+FF00, such as half-width katakana, become units that are no ASCII letters.
inline char16_t half_width(char16_t unit) { return unit > 0xFF00 ? unit - 0xFEE0 : unit; }

}  // namespace kyt_sdk_impl
