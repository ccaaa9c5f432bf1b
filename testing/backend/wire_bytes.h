// Numbers and texts in the form in which they are sent, written and read without the library's own
// code. A reader that finds too few bytes or a wrong text throws std::runtime_error.
//
//   WireWriter().number(uint32_t{7}).record_text("Ann").take()
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <utility>

#include "testing/backend/wire_message.h"

class WireWriter {
 public:
  template <class Number>
  WireWriter& number(Number value) {
    for (int shift = 8 * sizeof(Number) - 8; shift >= 0; shift -= 8) {
      bytes_ += static_cast<char>(value >> shift);
    }
    return *this;
  }
  WireWriter& service(WireService service) { return number(service.type).number(service.id); }
  WireWriter& text(const std::string& bytes) {
    bytes_ += bytes;
    return *this;
  }
  // A text as records hold it: the length, the text and a NUL, which the length counts, too.
  WireWriter& record_text(const std::string& value) {
    return number(static_cast<uint32_t>(value.size() + 1)).text(value + '\0');
  }
  std::string take() { return std::move(bytes_); }

 private:
  std::string bytes_;
};

class WireReader {
 public:
  WireReader(std::string bytes, const char* what) : bytes_(std::move(bytes)), what_(what) {}

  template <class Number>
  Number number() {
    Number value = 0;
    for (const char byte : text(sizeof(Number))) {
      value = static_cast<Number>(value << 8 | static_cast<uint8_t>(byte));
    }
    return value;
  }
  WireService service() {
    const auto type = number<uint16_t>();
    return {type, number<uint32_t>()};
  }
  std::string text(size_t length) {
    if (length > bytes_.size() - position_) {
      throw std::runtime_error(std::string(what_) + " cut short");
    }
    position_ += length;
    return bytes_.substr(position_ - length, length);
  }
  std::string record_text() {
    std::string value = text(number<uint32_t>());
    if (!value.ends_with('\0'))
      throw std::runtime_error(std::string(what_) + "'s text does not end");
    value.pop_back();
    return value;
  }
  std::string rest() { return text(bytes_.size() - position_); }
  void expect_end() const {
    if (position_ != bytes_.size()) throw std::runtime_error(std::string(what_) + " too long");
  }

 private:
  const std::string bytes_;
  const char* const what_;
  size_t position_ = 0;
};
