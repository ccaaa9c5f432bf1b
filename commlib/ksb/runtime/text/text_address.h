// IPv4 addresses and their text, "10.0.0.1". The number is in network byte order: its first byte in
// memory is the 10. Like dates, these functions are there for servers of the backend.
#pragma once

#include <cstddef>
#include <cstdint>

#include "commlib/ksb/runtime/text/text_tokens.h"

// 255.255.255.255 is refused, because the system's parser returns the same value for a text that is
// no address.
int32_t ksb_text_to_ip(uint32_t* destination, const char* text);

// Writes the text and its NUL; 16 bytes are always enough.
int32_t ksb_ip_to_text(char* buffer, size_t size, uint32_t address);

// Read an address, or an array of them, from the text of an XML value. They work like the functions
// for numbers in text_numbers.h, but their default is a text.
inline constexpr auto& ksb_str_to_ip = str_to_value<uint32_t, ksb_text_to_ip>;
inline constexpr auto& ksb_str_to_ip_array = str_to_value_array<uint32_t, ksb_text_to_ip>;
