/*
 * Captures the output of both dump functions in memory and compares it with the expected text,
 * including empty input and a row that isn't full.
 */
#include "commlib/qollib/text/hex_dump.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

namespace {

std::string printed(void (*dump)(FILE*, const void*, size_t), const std::string& bytes) {
  char* text = nullptr;
  size_t size = 0;
  FILE* stream = open_memstream(&text, &size);
  dump(stream, bytes.data(), bytes.size());
  // Closing the stream brings text and size up to date. The memory then belongs to the caller, who
  // must free it.
  fclose(stream);
  const std::string result(text, size);
  free(text);
  return result;
}

std::string repeat(const std::string& text, int times) {
  std::string result;
  while (times-- > 0) result += text;
  return result;
}

TEST(HexDump, PrintsOneLine) {
  const std::string line = printed(QOL_LIB::hex_dump, "\x01z\xff");
  // The address changes between runs, so only the text around it is compared.
  EXPECT_EQ(line.rfind("DEBUG memory[0x", 0), 0u);
  EXPECT_EQ(line.substr(line.find("][")), "][3]017aff\n");
}

TEST(HexDump, PrintsLinesOfSixtyWithCharacters) {
  EXPECT_EQ(printed(QOL_LIB::hex_dump_ascii, ""), "");
  const std::string line = repeat("41 ", 60) + "  " + repeat("A", 60) + "\n";
  EXPECT_EQ(printed(QOL_LIB::hex_dump_ascii, repeat("A", 60)), line);
  // The blank is byte 61 and starts a second row, with 59 gaps and a dot.
  EXPECT_EQ(printed(QOL_LIB::hex_dump_ascii, repeat("A", 60) + " "),
            line + "20 " + repeat("   ", 59) + "  .\n");
}

}  // namespace
