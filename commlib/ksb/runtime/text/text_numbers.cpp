#include "commlib/ksb/runtime/text/text_numbers.h"

#include <cstdlib>
#include <limits>
#include <type_traits>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/runtime/text/text_tokens.h"

namespace {

bool starts_a_number(char c) { return (c >= '0' && c <= '9') || c == '+' || c == '-'; }

// Reads the number with 64 bits, so that a number that is too large for a smaller type is noticed.
template <typename Number>
int32_t parse_number(Number* value, const char* token) {
  char* end = nullptr;
  if constexpr (std::is_floating_point_v<Number>) {
    *value = static_cast<Number>(std::strtod(token, &end));
  } else if constexpr (std::is_same_v<Number, uint64_t>) {
    *value = std::strtoull(token, &end, 0);
  } else {
    const int64_t wide = std::strtoll(token, &end, 0);
    if (end != token &&
        (wide < std::numeric_limits<Number>::min() || wide > std::numeric_limits<Number>::max())) {
      return ksb::kNumberOutOfRange;
    }
    *value = static_cast<Number>(wide);
  }
  return end == token ? ksb::kNoDigits : 0;
}

template <typename Number>
int32_t resolve_name(Number* value, const char* name, KsbNameResolver resolver, void* argument) {
  if (!resolver) return ksb::kNameNotNumber;
  int64_t wide = 0;
  if (const int32_t result = resolver(name, argument, &wide)) return result;
  *value = static_cast<Number>(wide);
  return static_cast<int64_t>(*value) == wide ? 0 : ksb::kNumberOutOfRange;
}

template <typename Number>
auto number_converter(KsbNameResolver resolver, void* argument) {
  return [=](Number* value, const char* token) {
    return starts_a_number(*token) ? parse_number(value, token)
                                   : resolve_name(value, token, resolver, argument);
  };
}

template <typename Number>
auto always(Number default_value) {
  return [=](Number* value) {
    *value = default_value;
    return 0;
  };
}

}  // namespace

template <typename Number>
int32_t ksb_str_to_number(Number* destination, char* text, int32_t* found, Number default_value,
                          KsbNameResolver resolver, void* resolver_argument) {
  return convert_one(destination, text, found,
                     number_converter<Number>(resolver, resolver_argument), always(default_value));
}

template <typename Number>
int32_t ksb_str_to_number_array(Number* array, size_t capacity, char* text, size_t* count,
                                Number default_value, KsbNameResolver resolver,
                                void* resolver_argument) {
  return convert_array(array, capacity, text, count,
                       number_converter<Number>(resolver, resolver_argument),
                       always(default_value));
}

#define KSB_NUMBER(Number)                                                                      \
  template int32_t ksb_str_to_number(Number*, char*, int32_t*, Number, KsbNameResolver, void*); \
  template int32_t ksb_str_to_number_array(Number*, size_t, char*, size_t*, Number,             \
                                           KsbNameResolver, void*);
KSB_NUMBER(int8_t)
KSB_NUMBER(uint8_t)
KSB_NUMBER(int16_t)
KSB_NUMBER(uint16_t)
KSB_NUMBER(int32_t)
KSB_NUMBER(uint32_t)
KSB_NUMBER(int64_t)
KSB_NUMBER(uint64_t)
KSB_NUMBER(float)
KSB_NUMBER(double)
#undef KSB_NUMBER
