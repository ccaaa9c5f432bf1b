// Vocabulary: the dirty words with their rules, made of a vocabulary file's text.
//
//   const Vocabulary vocabulary("12 bad 1\n15 worse 1\n");
//   vocabulary.search(u"too bad", [](const Vocabulary::Word& word, size_t offset) { ... });
//
// It never changes, so any number of threads may search it; a new file makes a new
// vocabulary. A line that can't be used is skipped, and the first hundred of those are logged.
#pragma once

#include <bitset>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "derivuz/kyt_sdk/uic/engine/vocabulary/quick_match.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary_line.h"

namespace kyt_sdk_impl {

class Vocabulary {
 public:
  struct Word {
    uint32_t first_info;
    uint32_t info_count;
    uint16_t length;
    bool all_letters;
  };

  // `file` is the text of a vocabulary file. A million words take a second. The constructor throws
  // if its thread is interrupted (interruption.h).
  explicit Vocabulary(std::string_view file);

  size_t size() const { return words_.size(); }
  bool has_unit(char16_t unit) const { return units_[unit]; }  // whether any word has this unit

  // Calls on_hit(word, offset) for each word in `text`, until on_hit returns false. The order is
  // that of QuickMatch::search(). `text` must be in lower case, as the words are.
  template <typename OnHit>
  void search(std::u16string_view text, OnHit&& on_hit) const {
    match_.search(text,
                  [&](uint32_t number, size_t offset) { return on_hit(words_[number], offset); });
  }

  bool has_words(std::u16string_view text) const;

  // Returns the word's rules, in the order in which they are applied.
  std::span<const WordInfo> infos(const Word& word) const {
    return {infos_.data() + word.first_info, word.info_count};
  }

 private:
  std::bitset<65536> units_;  // those that any word has
  std::vector<Word> words_;
  std::vector<WordInfo> infos_;
  QuickMatch match_;
};

}  // namespace kyt_sdk_impl
