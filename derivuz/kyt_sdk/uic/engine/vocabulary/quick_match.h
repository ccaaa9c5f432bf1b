// QuickMatch finds every word of a vocabulary in a text.
//
//   const QuickMatch match(words);  // u"bad", u"worse"
//   match.search(text, [](uint32_t word, size_t offset) { return true; });
//
// It first reports all words of one unit, then all longer ones. Both come in the order of the text,
// and of two words at the same place the shorter one comes first. Capital letters differ from small
// ones. Any number of threads may search at the same time.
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

  // Calls on_hit(word, offset) for each word that it finds, until on_hit returns false. `word` is
  // the word's number in the constructor's list, `offset` its place in `text`.
  template <typename OnHit>
  void search(std::u16string_view text, OnHit&& on_hit) const;

 private:
  // Each table finds its words by their first 1, 2 or 4 units. Long words have a table of their
  // own, since most pairs of letters in a text are also the beginning of some long word.
  WordTable<1> one_unit_;
  WordTable<2> short_;  // words of two or three units
  WordTable<4> long_;
};

template <typename OnHit>
void QuickMatch::search(std::u16string_view text, OnHit&& on_hit) const {
  // Reports the words of `table` that begin at `offset`, where the text has these first units.
  // Returns false if the search is to end.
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
