// CleanTexts knows the texts in which no look finds a word, which are nearly all,
// mostly from a single search.
//
// That search looks at the mixture: the text without its special characters. The
// other looks mostly see the same, or less; a table tells for each unit whether one
// of them might find what the mixture doesn't show.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "derivuz/kyt_sdk/uic/engine/vocabulary/special_characters.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary.h"

namespace kyt_sdk_impl {

class CleanTexts {
 public:
  // The vocabulary must outlive this object.
  CleanTexts(const Vocabulary& vocabulary, const SpecialCharacters& special_characters);

  bool contain(std::u16string_view text) const;

 private:
  // What a unit means for the looks.
  enum : uint8_t {
    kInMixture = 1,
    kOnlyInWords = 2,  // left out of the mixture, but words have it
    kLetter = 4,
    kLettersDiffer = 8,  // the look at letters sees it otherwise than the mixture shows it
    kChinese = 16,
    kChineseDiffers = 32,
  };

  template <typename Look>
  bool finds_words(std::u16string_view text, Look look) const;

  const Vocabulary& vocabulary_;
  std::array<uint8_t, 65536> units_;
};

}  // namespace kyt_sdk_impl
