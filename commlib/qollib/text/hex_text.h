// Writes bytes as hexadecimal digits, two for each byte: "5d41402a".
#pragma once

#include <cstddef>
#include <string>

namespace QOL_LIB {

std::string hex_text(const void* data, size_t length, bool upper = false);

}  // namespace QOL_LIB
