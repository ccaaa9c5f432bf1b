// Reads numbers from the text of an XML value.
//
//   uint16_t port = 0;
//   int32_t result = ksb_str_to_uint16(&port, text, nullptr, 8001, nullptr, nullptr);
//
// A number is decimal, hexadecimal after "0x" or octal after a leading 0, and may have a sign. What
// follows the number inside its token is ignored. The text is changed: a NUL ends each token.
//
// A number that doesn't fit a type of up to 32 bits is refused. The 64-bit types refuse nothing: a
// number beyond their range becomes the nearest value. But a negative number wraps around in a
// uint64_t, so -1 becomes the highest value.
#pragma once

#include <cstddef>
#include <cstdint>

// Finds the value of a name that stands where a number is expected. A result other than 0 ends the
// conversion, which returns that result.
using KsbNameResolver = int32_t (*)(const char* name, void* argument, int64_t* value);

// Reads the text's first token as a number. If the text has no token, `*found` becomes 0; if
// `found` is null, the default is stored instead. Without a resolver, names are refused.
template <typename Number>
int32_t ksb_str_to_number(Number* destination, char* text, int32_t* found, Number default_value,
                          KsbNameResolver resolver, void* resolver_argument);

// Reads the text's first `capacity` tokens as numbers. `*count` becomes how many were read; if
// `count` is null, the remaining elements receive the default instead.
template <typename Number>
int32_t ksb_str_to_number_array(Number* array, size_t capacity, char* text, size_t* count,
                                Number default_value, KsbNameResolver resolver,
                                void* resolver_argument);

inline constexpr auto& ksb_str_to_int8 = ksb_str_to_number<int8_t>;
inline constexpr auto& ksb_str_to_char = ksb_str_to_number<int8_t>;
inline constexpr auto& ksb_str_to_uint8 = ksb_str_to_number<uint8_t>;
inline constexpr auto& ksb_str_to_byte = ksb_str_to_number<uint8_t>;
inline constexpr auto& ksb_str_to_int16 = ksb_str_to_number<int16_t>;
inline constexpr auto& ksb_str_to_uint16 = ksb_str_to_number<uint16_t>;
inline constexpr auto& ksb_str_to_int32 = ksb_str_to_number<int32_t>;
inline constexpr auto& ksb_str_to_uint32 = ksb_str_to_number<uint32_t>;
inline constexpr auto& ksb_str_to_int64 = ksb_str_to_number<int64_t>;
inline constexpr auto& ksb_str_to_uint64 = ksb_str_to_number<uint64_t>;

inline constexpr auto& ksb_str_to_int8_array = ksb_str_to_number_array<int8_t>;
inline constexpr auto& ksb_str_to_char_array = ksb_str_to_number_array<int8_t>;
inline constexpr auto& ksb_str_to_uint8_array = ksb_str_to_number_array<uint8_t>;
inline constexpr auto& ksb_str_to_byte_array = ksb_str_to_number_array<uint8_t>;
inline constexpr auto& ksb_str_to_int16_array = ksb_str_to_number_array<int16_t>;
inline constexpr auto& ksb_str_to_uint16_array = ksb_str_to_number_array<uint16_t>;
inline constexpr auto& ksb_str_to_int32_array = ksb_str_to_number_array<int32_t>;
inline constexpr auto& ksb_str_to_uint32_array = ksb_str_to_number_array<uint32_t>;
inline constexpr auto& ksb_str_to_int64_array = ksb_str_to_number_array<int64_t>;
inline constexpr auto& ksb_str_to_uint64_array = ksb_str_to_number_array<uint64_t>;

// Fractions are always numbers, never names.
inline int32_t ksb_str_to_float(float* destination, char* text, int32_t* found,
                                float default_value) {
  return ksb_str_to_number(destination, text, found, default_value, nullptr, nullptr);
}
inline int32_t ksb_str_to_double(double* destination, char* text, int32_t* found,
                                 double default_value) {
  return ksb_str_to_number(destination, text, found, default_value, nullptr, nullptr);
}
inline int32_t ksb_str_to_float_array(float* array, size_t capacity, char* text, size_t* count,
                                      float default_value) {
  return ksb_str_to_number_array(array, capacity, text, count, default_value, nullptr, nullptr);
}
inline int32_t ksb_str_to_double_array(double* array, size_t capacity, char* text, size_t* count,
                                       double default_value) {
  return ksb_str_to_number_array(array, capacity, text, count, default_value, nullptr, nullptr);
}
