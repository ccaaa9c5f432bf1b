// A bounded text that records are printed into, line by line:
//
//   [head_]
//       [cmd_]: 300001
//       [md5_][0 : 1]: 0x3f 0x00
//
// A line is made of its indent (four blanks for each level, none for a negative level), its label,
// its value and the separator. If one of them doesn't fit, the result is kOutputFull, and the
// pieces before it stay. After each success the text ends with a NUL, except after print_indent().
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "commlib/ksb/runtime/text/text_dates.h"

struct KsbPrintBuf {
  char* text = nullptr;
  size_t length = 0;
  size_t size = 0;
  bool owns_text = false;  // for callers to set: `text` came from new[], and the buffer deletes it

  KsbPrintBuf() = default;
  KsbPrintBuf(char* block, size_t capacity) : text(block), size(capacity) {}
  KsbPrintBuf(const KsbPrintBuf&) = delete;
  KsbPrintBuf& operator=(const KsbPrintBuf&) = delete;
  ~KsbPrintBuf();

  int32_t printf(const char* format, ...) __attribute__((format(printf, 2, 3)));
  int32_t vprintf(const char* format, va_list arguments);
  int32_t append(std::string_view piece);  // all of it or nothing
  int32_t append_char(char character);
  int32_t print_indent(const char* unit, int32_t count);  // `count` times the unit, without a NUL

  // "LABEL: VALUE". The functions for dates, times, addresses and 16-bit texts, here and below, are
  // there for servers of the backend.
  int32_t print_field(int32_t level, char separator, const char* label, const char* format, ...)
      __attribute__((format(printf, 5, 6)));
  int32_t print_string_field(int32_t level, char separator, const char* label,
                             std::string_view value);
  int32_t print_date_field(int32_t level, char separator, const char* label, const KsbDate& date);
  int32_t print_time_field(int32_t level, char separator, const char* label, const KsbTime& time);
  int32_t print_datetime_field(int32_t level, char separator, const char* label,
                               const KsbDateTime& datetime);
  int32_t print_ip_field(int32_t level, char separator, const char* label, uint32_t address);
  int32_t print_wstring_field(int32_t level, char separator, const char* label,
                              const char16_t* value);

  // "LABEL[INDEX]: VALUE"
  int32_t print_array_item(int32_t level, char separator, const char* label, uint32_t index,
                           const char* format, ...) __attribute__((format(printf, 6, 7)));
  int32_t print_string_array_item(int32_t level, char separator, const char* label, uint32_t index,
                                  std::string_view value);
  int32_t print_date_array_item(int32_t level, char separator, const char* label, uint32_t index,
                                const KsbDate& date);
  int32_t print_time_array_item(int32_t level, char separator, const char* label, uint32_t index,
                                const KsbTime& time);
  int32_t print_datetime_array_item(int32_t level, char separator, const char* label,
                                    uint32_t index, const KsbDateTime& datetime);
  int32_t print_ip_array_item(int32_t level, char separator, const char* label, uint32_t index,
                              uint32_t address);
  int32_t print_wstring_array_item(int32_t level, char separator, const char* label, uint32_t index,
                                   const char16_t* value);

  // The line before a record's fields. With `own_line` 0 the label ends in ": " instead of the
  // separator, and the caller goes on in the same line.
  int32_t print_struct_head(int32_t level, char separator, const char* label, int32_t own_line);
  int32_t print_array_item_head(int32_t level, char separator, const char* label, uint32_t index,
                                int32_t own_line);

  // "LABEL[0 : LAST]:"; the caller appends the elements and the separator.
  int32_t print_byte_array_head(int32_t level, char separator, const char* label, uint64_t count);
};
