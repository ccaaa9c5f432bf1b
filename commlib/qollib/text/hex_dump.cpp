/*
 * Prints memory to a stream, either in one line or in rows with a column of characters. The bytes
 * are read as unsigned numbers, so 0xFF prints as two digits.
 */
#include "commlib/qollib/text/hex_dump.h"

#include <algorithm>
#include <cstdint>

namespace QOL_LIB {

void hex_dump(FILE* stream, const void* data, size_t length) {
  const auto* bytes = static_cast<const uint8_t*>(data);
  fprintf(stream, "DEBUG memory[%p][%u]", data, static_cast<uint32_t>(length));
  for (size_t i = 0; i < length; ++i) fprintf(stream, "%02x", bytes[i]);
  fputc('\n', stream);
}

void hex_dump_ascii(FILE* stream, const void* data, size_t length) {
  constexpr size_t kLine = 60;
  const auto* bytes = static_cast<const uint8_t*>(data);
  for (size_t start = 0; start < length; start += kLine) {
    const size_t count = std::min(kLine, length - start);
    // The extra zero byte ends the column even if the row is full.
    char column[kLine + 1] = {};
    for (size_t i = 0; i < count; ++i) {
      const uint8_t byte = bytes[start + i];
      fprintf(stream, "%02X ", byte);
      column[i] = byte >= 33 && byte <= 249 ? static_cast<char>(byte) : '.';
    }
    // Three blanks replace each missing byte, so the characters of a short last row still line up.
    for (size_t i = count; i < kLine; ++i) fputs("   ", stream);
    fprintf(stream, "  %s\n", column);
  }
}

}  // namespace QOL_LIB
