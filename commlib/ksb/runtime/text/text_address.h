// IPv4 addresses of records and their text, "10.0.0.1". An address is kept as it stands in memory
// in network order: its first octet comes first.
#pragma once

#include <cstddef>
#include <cstdint>

#include "commlib/ksb/runtime/text/text_tokens.h"

// 255.255.255.255 is refused: the system's parser says "not an address" with that very value.
int32_t ksb_text_to_ip(uint32_t* destination, const char* text);

// Writes the text and its NUL; 16 bytes are always enough.
int32_t ksb_ip_to_text(char* buffer, size_t size, uint32_t address);

// Values of an XML text, taken as numbers are (text_numbers.h), but with a text for their default.
inline constexpr auto& ksb_str_to_ip = str_to_value<uint32_t, ksb_text_to_ip>;
inline constexpr auto& ksb_str_to_ip_array = str_to_value_array<uint32_t, ksb_text_to_ip>;
