#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>

#include "commlib/ksb/runtime/access.h"
#include "commlib/ksb/runtime/record.h"
#include "commlib/ksb/runtime/text/print_buffer.h"

namespace ksb {
namespace {

// A field's name in square brackets.
class Label {
 public:
  explicit Label(const char* name) {
    const size_t length = strnlen(name, sizeof text_ - 3);
    text_[0] = '[';
    std::memcpy(text_ + 1, name, length);
    std::memcpy(text_ + 1 + length, "]", 2);
  }
  operator const char*() const { return text_; }

 private:
  char text_[128];
};

// A number as its field prints it. In an array, each number has a blank before it.
class NumberText {
 public:
  NumberText(const char* number, Kind kind, bool hex, bool in_array) {
    char* end = text_ + sizeof text_;
    end_ = text_;
    if (in_array) *end_++ = ' ';
    switch (kind) {
      case Kind::i8:
        set(load<int8_t>(number), hex, end);
        break;
      case Kind::i16:
        set(load<int16_t>(number), hex, end);
        break;
      case Kind::i32:
        set(load<int32_t>(number), hex, end);
        break;
      case Kind::i64:
        set(load<int64_t>(number), hex, end);
        break;
      default:
        set(load_bits(number, {0, kind}), hex, end);
    }
  }
  operator std::string_view() const { return {text_, static_cast<size_t>(end_ - text_)}; }

 private:
  // Hexadecimal digits are those of printf's "0x%02x". That takes an int, so a negative byte shows
  // all 32 bits.
  template <class Number>
  void set(Number value, bool hex, char* end) {
    if (!hex) {
      end_ = std::to_chars(end_, end, value).ptr;
      return;
    }
    *end_++ = '0';
    *end_++ = 'x';
    const uint64_t bits = sizeof value < 8 ? static_cast<uint32_t>(value) : value;
    if (bits < 16) *end_++ = '0';
    end_ = std::to_chars(end_, end, bits, 16).ptr;
  }

  char text_[24];
  char* end_;
};

// " 0x00" to " 0xff". Each text is padded with NULs to eight characters, so that one store copies
// it.
constexpr auto kHexBytes = [] {
  std::array<std::array<char, 8>, 256> texts{};
  constexpr char digits[] = "0123456789abcdef";
  for (size_t i = 0; i < texts.size(); ++i) {
    texts[i] = {' ', '0', 'x', digits[i >> 4], digits[i & 15]};
  }
  return texts;
}();

class Printer {
 public:
  Printer(KsbPrintBuf& out, char separator) : out_(out), separator_(separator) {}

  int32_t print_record(const RecordTable& table, const char* record, int32_t level) {
    for (const Field* field = table.fields; field != table.fields + table.field_count; ++field) {
      if (int32_t result = print_field(*field, record, level)) return result;
    }
    return kOk;
  }

  // A union prints as the field that the selector names.
  int32_t print_case(const RecordTable& one_of, uint64_t selector, const char* member,
                     int32_t level) {
    const Case* found = find_case(one_of, selector);
    return found ? print_field(one_of.fields[found->field], member, level) : kOk;
  }

 private:
  static int32_t deeper(int32_t level) { return level < 0 ? level : level + 1; }

  int32_t print_field(const Field& field, const char* record, int32_t level) {
    uint32_t count = field.capacity;
    if (field.shape == Shape::counted || field.shape == Shape::optional) {
      if (int32_t result = load_count(record, field.count, count, &count)) return result;
    }
    const Label label(field.name);
    if (field.shape == Shape::fixed || field.shape == Shape::counted) {
      return print_array(field, label, record + field.offset, count, level);
    }
    return count ? print_single(field, label, record, level) : kOk;
  }

  int32_t print_single(const Field& field, const char* label, const char* record, int32_t level) {
    const char* value = record + field.offset;
    if (field.kind < Kind::text) {
      return out_.print_string_field(level, separator_, label,
                                     NumberText(value, field.kind, field.prints_hex, false));
    }
    if (field.kind == Kind::text) {
      return out_.print_string_field(level, separator_, label, {value, strnlen(value, field.size)});
    }
    if (int32_t result = out_.print_struct_head(level, separator_, label, 1)) return result;
    if (field.kind == Kind::record) return print_record(*field.record, value, deeper(level));
    return print_case(*field.record, load_bits(record, field.selector), value, deeper(level));
  }

  int32_t print_array(const Field& field, const char* label, const char* element, uint32_t count,
                      int32_t level) {
    if (field.kind < Kind::text) return print_numbers(field, label, element, count, level);
    for (uint32_t i = 0; i < count; ++i, element += field.size) {
      const int32_t result =
          field.kind == Kind::text
              ? out_.print_string_array_item(level, separator_, label, i,
                                             {element, strnlen(element, field.size)})
              : out_.print_array_item_head(level, separator_, label, i, 1);
      if (result) return result;
      if (field.kind == Kind::text) continue;
      if (int32_t inner = print_record(*field.record, element, deeper(level))) return inner;
    }
    return kOk;
  }

  int32_t print_numbers(const Field& field, const char* label, const char* number, uint32_t count,
                        int32_t level) {
    int32_t result = out_.print_byte_array_head(level, separator_, label, count);
    uint32_t i = 0;
    if (!result && field.kind == Kind::u8 && field.prints_hex) i = print_bytes(number, count);
    for (; i < count && !result; ++i) {
      const char* element = number + size_t{i} * field.size;
      result = out_.append(NumberText(element, field.kind, field.prints_hex, true));
    }
    return result ? result : out_.append_char(separator_);
  }

  // A fast way for arrays of bytes, which are the most common and the longest. Each text is stored
  // with its padding, so the last bytes may not fit in this way. Returns how many bytes it printed.
  uint32_t print_bytes(const char* bytes, uint32_t count) {
    const size_t room = out_.size - out_.length;
    constexpr size_t kLength = 5;  // " 0x3f"
    constexpr size_t kStored = sizeof kHexBytes[0];
    const size_t fitting = room < kStored ? 0 : (room - kStored) / kLength + 1;
    const auto printed = static_cast<uint32_t>(std::min<size_t>(count, fitting));
    char* end = out_.text + out_.length;
    for (uint32_t i = 0; i < printed; ++i, end += kLength) {
      std::memcpy(end, kHexBytes[static_cast<uint8_t>(bytes[i])].data(), kStored);
    }
    out_.length += kLength * printed;
    return printed;
  }

  KsbPrintBuf& out_;
  char separator_;
};

// Ends the text in the buffer with a NUL. If the buffer is full, the NUL replaces the last
// character.
const char* terminated(KsbPrintBuf& out) {
  out.text[out.length < out.size ? out.length : out.size - 1] = '\0';
  return out.text;
}

}  // namespace

int32_t visualize(const RecordTable& table, const void* record, uint64_t selector, KsbPrintBuf& out,
                  int32_t level, char separator) {
  if (!record) return kNullPointer;
  Printer printer(out, separator);
  const char* bytes = static_cast<const char*>(record);
  const int32_t result = table.cases ? printer.print_case(table, selector, bytes, level)
                                     : printer.print_record(table, bytes, level);
  if (result && out.size) terminated(out);  // so that the lines before the failure can be read
  return result;
}

int32_t visualize_to_buffer(const RecordTable& table, const void* record, uint64_t selector,
                            char* text, size_t size, size_t* used, int32_t level, char separator) {
  if (!text) return kNoBuffer;
  KsbPrintBuf out(text, size);
  const int32_t result = visualize(table, record, selector, out, level, separator);
  if (used) *used = out.length;
  return result;
}

const char* to_string(const RecordTable& table, const void* record, KsbPrintBuf& out, int32_t level,
                      char separator) {
  if (!out.text || !out.size) return "";
  visualize(table, record, 0, out, level, separator);
  return terminated(out);
}

const char* to_string(const RecordTable& table, const void* record, char* text, size_t size,
                      size_t* used, int32_t level, char separator) {
  if (!text || !size) return "";
  KsbPrintBuf out(text, size);
  to_string(table, record, out, level, separator);
  if (used) *used = out.length;
  return text;
}

}  // namespace ksb
