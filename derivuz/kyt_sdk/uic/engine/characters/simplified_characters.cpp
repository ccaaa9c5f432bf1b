/*
 * Builds the table of simplified forms at compile time from the included rows, so it is ready
 * before any code runs.
 */
#include "derivuz/kyt_sdk/uic/engine/characters/simplified_characters.h"

namespace kyt_sdk_impl {
namespace {

struct Row {
  char16_t traditional, simplified;
};
constexpr Row kRows[] = {
#include "derivuz/kyt_sdk/uic/engine/simplified_characters.inc"
};

constexpr auto fill_table() {
  std::array<char16_t, kLastChinese - kFirstChinese + 1> table{};
  // Each character first stands for itself, and the rows then overwrite some entries. Index 0 is
  // U+4E00. A row outside the table's range would stop the build.
  for (size_t i = 0; i < table.size(); ++i) table[i] = static_cast<char16_t>(kFirstChinese + i);
  for (const Row& row : kRows) table[row.traditional - kFirstChinese] = row.simplified;
  return table;
}

}  // namespace

constinit const std::array<char16_t, kLastChinese - kFirstChinese + 1> kSimplifiedCharacters =
    fill_table();

}  // namespace kyt_sdk_impl
