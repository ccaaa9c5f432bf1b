// QuickMatch finds every word of a vocabulary in a text.
//
//   const QuickMatch match(words);  // u"bad", u"worse"
//   match.search(text, [](uint32_t word, size_t offset) { return true; });
//
// It reports words of one unit first, then the longer ones; both in the order of
// the text, and at one place the shorter word first. It compares exactly: whoever
// wants letters folded folds them on both sides. Any number of threads may search.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "derivuz/kyt_sdk/uic/engine/vocabulary/word_table.h"

namespace kyt_sdk_impl {

class QuickMatch {
 public:
  // The words must differ from each other, and none may be empty.
  explicit QuickMatch(std::span<const std::u16string_view> words = {});

  // Calls on_hit(the word's number in the list, its offset in `text`) for each hit,
  // until it returns false.
  template <typename OnHit>
  void search(std::u16string_view text, OnHit&& on_hit) const;

 private:
  WordTable<1> one_unit_;
  WordTable<2> short_;
  WordTable<4> long_;  // words of four units or more: two letters begin too many
};

template <typename OnHit>
void QuickMatch::search(std::u16string_view text, OnHit&& on_hit) const {
  // Reports the words of a table at a place that has these units. False to end the search.
  const auto report = [&](const auto& table, size_t offset, uint64_t units) {
    return !table.may_begin(units) || table.report(text.substr(offset), [&](uint32_t number) {
      return on_hit(number, offset);
    });
  };
  if (!one_unit_.empty()) {
    for (size_t i = 0; i < text.size(); ++i) {
      if (!report(one_unit_, i, text[i])) return;
    }
  }
  size_t i = 0;
  for (; i + 4 <= text.size(); ++i) {
    const uint64_t units = first_units(&text[i], 4);
    if (!report(short_, i, units) || !report(long_, i, units)) return;
  }
  for (; i + 2 <= text.size(); ++i) {
    if (!report(short_, i, first_units(&text[i], text.size() - i))) return;
  }
}

}  // namespace kyt_sdk_impl
