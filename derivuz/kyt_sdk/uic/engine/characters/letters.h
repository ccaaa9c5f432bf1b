// ASCII letters among 16-bit units, whatever the host's locale.
#pragma once

namespace kyt_sdk_impl {

inline bool is_letter(char16_t unit) { return static_cast<char16_t>((unit | 32) - 'a') < 26; }

inline char16_t lower_case(char16_t unit) {
  return static_cast<char16_t>(unit - 'A') < 26 ? unit + 32 : unit;
}

// A full-width letter as its ASCII one.
inline char16_t half_width_letter(char16_t unit) {
  const auto half = static_cast<char16_t>(unit + 0x120);
  return unit >= 0xFF00 && is_letter(half) ? half : unit;
}

}  // namespace kyt_sdk_impl
