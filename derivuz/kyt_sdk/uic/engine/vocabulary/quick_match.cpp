/*
 * Splits the words by their length in 16-bit units into those of one, of two or three, and of four
 * or more, and builds a member from each group.
 */
#include "derivuz/kyt_sdk/uic/engine/vocabulary/quick_match.h"

namespace kyt_sdk_impl {
namespace {

std::vector<NumberedWord> of_length(std::span<const std::u16string_view> words, size_t shortest,
                                    size_t longest) {
  std::vector<NumberedWord> chosen;
  for (uint32_t number = 0; number < words.size(); ++number) {
    const size_t length = words[number].size();
    // The number is the word's place in the whole list, not among the chosen ones, so it stays
    // unique across the groups.
    if (length >= shortest && length <= longest) chosen.push_back({words[number], number});
  }
  return chosen;
}

}  // namespace

QuickMatch::QuickMatch(std::span<const std::u16string_view> words)
    : one_unit_(of_length(words, 1, 1)),
      short_(of_length(words, 2, 3)),
      long_(of_length(words, 4, SIZE_MAX)) {}

}  // namespace kyt_sdk_impl
