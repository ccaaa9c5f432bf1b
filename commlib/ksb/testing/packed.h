// For tests that list how many bytes records pack to.
//
//   const SizeCase cases[] = {
//       {5, packed<CSVersionInfo>()},
//       {33, packed<CSDriverNameHash>([](auto& r) { r.num_ = 2; })},
//   };
//   expect_sizes(ksb::kOk, cases);
//
// BytesCase and expect_bytes() compare the bytes themselves.
#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <cstring>
#include <memory>
#include <source_location>
#include <span>
#include <string>

namespace ksb {

struct Packed {
  int32_t result;
  std::string bytes;  // after a failure, those that were written before it
  uint32_t line;      // of the case in its table

  std::string hex() const {
    static const char digits[] = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes) {
      if (!text.empty()) text += ' ';
      text += {digits[byte >> 4], digits[byte & 15]};
    }
    return text;
  }
};

// Packs a new record after `fill` has set the fields that matter to the case.
template <class R>
Packed packed(
    void (*fill)(R&) = [](R&) {}, uint32_t version = 0,
    std::source_location place = std::source_location::current()) {
  const auto record = std::make_unique<R>();
  record->construct();
  fill(*record);
  std::string bytes(1 << 17, '\0');
  size_t used = 0;
  const int32_t result = record->pack_to_buffer(bytes.data(), bytes.size(), &used, version);
  return {result, bytes.substr(0, used), place.line()};
}

// Fills the whole array of a text. Packing then replaces the last character by a NUL.
template <size_t size>
void fill_up(char (&text)[size]) {
  std::memset(text, 'x', size);
}

struct SizeCase {
  size_t size;
  Packed packed;
};

inline void expect_sizes(int32_t result, std::span<const SizeCase> cases) {
  for (const auto& [size, packed] : cases) {
    EXPECT_EQ(packed.result, result) << "line " << packed.line;
    EXPECT_EQ(packed.bytes.size(), size) << "line " << packed.line;
  }
}

struct BytesCase {
  const char* bytes;  // "00 1f"
  Packed packed;
};

inline void expect_bytes(std::span<const BytesCase> cases) {
  for (const auto& [bytes, packed] : cases) {
    EXPECT_EQ(packed.hex(), bytes) << "line " << packed.line;
  }
}

}  // namespace ksb
