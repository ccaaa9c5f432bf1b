// The encodings that a game's texts can have, as the configuration numbers them.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kyt_sdk_impl {

enum class TextEncoding : uint32_t {
  kGbk = 0,
  kUtf8 = 1,
  kUtf16 = 2,  // 16-bit units in the machine's byte order
};

constexpr bool is_known(TextEncoding encoding) { return encoding <= TextEncoding::kUtf16; }

// Returns the size of what the length of a text counts: bytes or, in UTF-16, units of two bytes.
constexpr size_t unit_size(TextEncoding encoding) {
  return encoding == TextEncoding::kUtf16 ? 2 : 1;
}

}  // namespace kyt_sdk_impl
