#include "commlib/ksb/runtime/text/print_buffer.h"

#include <charconv>
#include <cinttypes>
#include <cstdio>
#include <cstring>
#include <optional>
#include <type_traits>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/runtime/text/text_address.h"

namespace {

using Index = std::optional<uint32_t>;

// A number in decimal, as a text.
class Decimal {
 public:
  explicit Decimal(int64_t value)
      : end_(std::to_chars(digits_, digits_ + sizeof digits_, value).ptr) {}
  operator std::string_view() const { return {digits_, static_cast<size_t>(end_ - digits_)}; }

 private:
  char digits_[20];
  char* end_;
};

// Writes one line, piece by piece. After a piece that doesn't fit, nothing more is written.
class Line {
 public:
  Line(KsbPrintBuf& out, int32_t level) : out_(out), result_(out.print_indent("    ", level)) {}

  Line& label(const char* label, Index index, std::string_view end) {
    if (result_) return *this;
    const size_t start = out_.length;
    put(label);
    if (index) put("[").put(Decimal(*index)).put("]");
    put(end);
    if (result_) {  // no part of a label may stay
      out_.length = start;
      if (start < out_.size) out_.text[start] = '\0';
    }
    return *this;
  }

  Line& put(std::string_view piece) {
    if (!result_) result_ = out_.append(piece);
    return *this;
  }

  __attribute__((format(printf, 2, 3))) Line& print(const char* format, ...) {
    if (result_) return *this;
    va_list arguments;
    va_start(arguments, format);
    result_ = out_.vprintf(format, arguments);
    va_end(arguments);
    return *this;
  }

  Line& print(const char* format, va_list arguments) {
    if (!result_) result_ = out_.vprintf(format, arguments);
    return *this;
  }

  // Writes a date, a time or an address; `to_text` makes its text.
  template <class Value>
  Line& value(int32_t (*to_text)(char*, size_t, Value), std::type_identity_t<Value> value) {
    char text[64];
    to_text(text, sizeof text, value);
    return put(text);
  }

  // Writes each 16-bit unit of the text, also the 0 at its end.
  Line& units(const char16_t* text) {
    do print(" 0x%04x", *text);
    while (!result_ && *text++);
    return *this;
  }

  int32_t end(char separator) { return result_ ? result_ : out_.append_char(separator); }
  int32_t end() const { return result_; }

 private:
  KsbPrintBuf& out_;
  int32_t result_;
};

Line line(KsbPrintBuf& out, int32_t level, const char* label, Index index = {}) {
  return Line(out, level).label(label, index, ": ");
}

}  // namespace

KsbPrintBuf::~KsbPrintBuf() {
  if (owns_text) delete[] text;
  text = nullptr;
  owns_text = false;
}

int32_t KsbPrintBuf::printf(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int32_t result = vprintf(format, arguments);
  va_end(arguments);
  return result;
}

int32_t KsbPrintBuf::vprintf(const char* format, va_list arguments) {
  const size_t room = size - length;
  const int printed = std::vsnprintf(text + length, room, format, arguments);
  if (printed < 0 || static_cast<size_t>(printed) >= room) {
    if (room) text[length] = '\0';
    return ksb::kOutputFull;
  }
  length += printed;
  return ksb::kOk;
}

int32_t KsbPrintBuf::append(std::string_view piece) {
  if (size - length <= piece.size()) return ksb::kOutputFull;
  std::memcpy(text + length, piece.data(), piece.size());
  length += piece.size();
  text[length] = '\0';
  return ksb::kOk;
}

int32_t KsbPrintBuf::append_char(char character) { return append({&character, 1}); }

int32_t KsbPrintBuf::print_indent(const char* unit, int32_t count) {
  if (!unit) return ksb::kNullPointer;
  const size_t width = std::strlen(unit);
  for (; count > 0; --count) {
    if (size - length < width) return ksb::kOutputFull;
    std::memcpy(text + length, unit, width);
    length += width;
  }
  return ksb::kOk;
}

int32_t KsbPrintBuf::print_field(int32_t level, char separator, const char* label,
                                 const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int32_t result = line(*this, level, label).print(format, arguments).end(separator);
  va_end(arguments);
  return result;
}

int32_t KsbPrintBuf::print_string_field(int32_t level, char separator, const char* label,
                                        std::string_view value) {
  return line(*this, level, label).put(value).end(separator);
}

int32_t KsbPrintBuf::print_date_field(int32_t level, char separator, const char* label,
                                      const KsbDate& date) {
  return line(*this, level, label).value(ksb_date_to_text, date).end(separator);
}

int32_t KsbPrintBuf::print_time_field(int32_t level, char separator, const char* label,
                                      const KsbTime& time) {
  return line(*this, level, label).value(ksb_time_to_text, time).end(separator);
}

int32_t KsbPrintBuf::print_datetime_field(int32_t level, char separator, const char* label,
                                          const KsbDateTime& datetime) {
  return line(*this, level, label).value(ksb_datetime_to_text, datetime).end(separator);
}

int32_t KsbPrintBuf::print_ip_field(int32_t level, char separator, const char* label,
                                    uint32_t address) {
  return line(*this, level, label).value(ksb_ip_to_text, address).end(separator);
}

int32_t KsbPrintBuf::print_wstring_field(int32_t level, char separator, const char* label,
                                         const char16_t* value) {
  return line(*this, level, label).units(value).end(separator);
}

int32_t KsbPrintBuf::print_array_item(int32_t level, char separator, const char* label,
                                      uint32_t index, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int32_t result = line(*this, level, label, index).print(format, arguments).end(separator);
  va_end(arguments);
  return result;
}

int32_t KsbPrintBuf::print_string_array_item(int32_t level, char separator, const char* label,
                                             uint32_t index, std::string_view value) {
  return line(*this, level, label, index).put(value).end(separator);
}

int32_t KsbPrintBuf::print_date_array_item(int32_t level, char separator, const char* label,
                                           uint32_t index, const KsbDate& date) {
  return line(*this, level, label, index).value(ksb_date_to_text, date).end(separator);
}

int32_t KsbPrintBuf::print_time_array_item(int32_t level, char separator, const char* label,
                                           uint32_t index, const KsbTime& time) {
  return line(*this, level, label, index).value(ksb_time_to_text, time).end(separator);
}

int32_t KsbPrintBuf::print_datetime_array_item(int32_t level, char separator, const char* label,
                                               uint32_t index, const KsbDateTime& datetime) {
  return line(*this, level, label, index).value(ksb_datetime_to_text, datetime).end(separator);
}

int32_t KsbPrintBuf::print_ip_array_item(int32_t level, char separator, const char* label,
                                         uint32_t index, uint32_t address) {
  return line(*this, level, label, index).value(ksb_ip_to_text, address).end(separator);
}

int32_t KsbPrintBuf::print_wstring_array_item(int32_t level, char separator, const char* label,
                                              uint32_t index, const char16_t* value) {
  return line(*this, level, label, index).units(value).end(separator);
}

int32_t KsbPrintBuf::print_struct_head(int32_t level, char separator, const char* label,
                                       int32_t own_line) {
  const std::string_view end = own_line ? std::string_view(&separator, 1) : ": ";
  return Line(*this, level).label(label, {}, end).end();
}

int32_t KsbPrintBuf::print_array_item_head(int32_t level, char separator, const char* label,
                                           uint32_t index, int32_t own_line) {
  const std::string_view end = own_line ? std::string_view(&separator, 1) : ": ";
  return Line(*this, level).label(label, index, end).end();
}

int32_t KsbPrintBuf::print_byte_array_head(int32_t level, char /*separator*/, const char* label,
                                           uint64_t count) {
  char range[32] = "[0 : ";
  char* end = std::to_chars(range + 5, std::end(range), static_cast<int64_t>(count) - 1).ptr;
  *end++ = ']';
  *end++ = ':';
  return Line(*this, level).label(label, {}, {range, static_cast<size_t>(end - range)}).end();
}
