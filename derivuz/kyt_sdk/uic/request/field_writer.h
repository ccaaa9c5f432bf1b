// FieldWriter writes a text into a field of a record, piece by piece, and cuts what doesn't fit. It
// writes what every request needs: snprintf() would be too slow for that.
//
//   FieldWriter(item.punish_key_) << "door_level_=" << level;
#pragma once

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <span>
#include <string_view>

namespace kyt_sdk_impl {

class FieldWriter {
 public:
  explicit FieldWriter(std::span<char> field) : next_(field.data()), end_(&field.back()) {}
  ~FieldWriter() { *next_ = '\0'; }

  FieldWriter& operator<<(std::string_view text) {
    next_ = std::copy_n(text.data(), std::min<size_t>(text.size(), end_ - next_), next_);
    return *this;
  }
  FieldWriter& operator<<(uint64_t number) {
    char digits[20];
    return *this << std::string_view(digits, std::to_chars(digits, std::end(digits), number).ptr);
  }

  // With these members, RapidJSON can write to a FieldWriter.
  using Ch = char;
  void Put(char c) {
    if (next_ != end_) *next_++ = c;
  }
  void Flush() {}

 private:
  char* next_;
  char* const end_;  // the last place for the NUL
};

}  // namespace kyt_sdk_impl
