// UicTranscoding converts users' texts between the encodings that games use.
//
//   char utf8[2048];
//   size_t length = sizeof(utf8);
//   int result = UicTranscoding::gbk_to_utf8(name, name_length, utf8, &length);
//
// Before the call, `length` is the room in the output, in bytes or 16-bit units. After a success,
// it is the length of what was written, without the NUL that ends the output.
//
// The result is 0 or -1. After a failure, `length` is as it was. A conversion fails if an argument
// is missing or 0: the output then stays as it was, too. It also fails if UTF-8 ends within a
// character, if the output is too short, or if the system's converter for GBK can't be had: the
// output then holds the characters that were converted before the failure, and a NUL.
//
// Any number of threads may convert at the same time.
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
