// UicTranscoding converts users' texts between the encodings that games use.
//
//   char utf8[2048];
//   size_t length = sizeof(utf8);
//   int result = UicTranscoding::gbk_to_utf8(name, name_length, utf8, &length);
//
// `length` is the room going in, in bytes or 16-bit units, and what was written
// coming out; the text is terminated behind that. The result is 0, or -1 when an
// argument is missing, UTF-8 ends within a character, the room is short or the system's
// converter for GBK can't be had; then the output holds the characters before. Any number of
// threads may convert.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kyt_sdk_impl::UicTranscoding {

int32_t utf8_to_unicode(const char* text, size_t bytes, char16_t* output, size_t* length);
int32_t unicode_to_utf8(const char16_t* text, size_t units, char* output, size_t* length);
int32_t gbk_to_unicode(const char* text, size_t bytes, char16_t* output, size_t* length);
int32_t gbk_to_utf8(const char* text, size_t bytes, char* output, size_t* length);
// A character that GBK doesn't have becomes '?'.
int32_t unicode_to_gbk(const char16_t* text, size_t units, char* output, size_t* length);
int32_t utf8_to_gbk(const char* text, size_t bytes, char* output, size_t* length);

}  // namespace kyt_sdk_impl::UicTranscoding
