// Bytes as upper-case hexadecimal digits, two each.
#pragma once

#include <cstdint>
#include <span>
#include <string>

inline std::string hex_text(std::span<const uint8_t> bytes) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text;
  text.reserve(bytes.size() * 2);
  for (const uint8_t byte : bytes) {
    text += kDigits[byte >> 4];
    text += kDigits[byte & 15];
  }
  return text;
}
