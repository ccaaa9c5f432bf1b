// From traditional Chinese characters to simplified ones.
#pragma once

#include <array>
#include <cstddef>

namespace kyt_sdk_impl {

inline constexpr char16_t kFirstChinese = 0x4E00;
inline constexpr char16_t kLastChinese = 0x9FA5;

inline bool is_chinese(char16_t unit) { return unit >= kFirstChinese && unit <= kLastChinese; }

// The simplified forms of the characters from kFirstChinese to kLastChinese. That of most
// characters is the character itself.
extern const std::array<char16_t, kLastChinese - kFirstChinese + 1> kSimplifiedCharacters;

// `unit` must be a Chinese character.
inline char16_t simplified(char16_t unit) { return kSimplifiedCharacters[unit - kFirstChinese]; }

}  // namespace kyt_sdk_impl
