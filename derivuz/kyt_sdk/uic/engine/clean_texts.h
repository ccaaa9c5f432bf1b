// CleanTexts recognises texts in which no word of the vocabulary can be found. Nearly all texts are
// like that, and need no TextCheck, which takes four looks at a text (looks.h) and searches what
// each look sees.
//
// CleanTexts first searches what the look at the mixture sees: the text without its special
// characters. In most texts, the other looks see the same or nothing, and so can't find more. If a
// look may find more, what it sees is searched, too. A table tells for each unit how the looks see
// it.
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

  // Returns whether no look finds a word in the text. If one does, the text may still be clean.
  bool contain(std::u16string_view text) const;

 private:
  // What a unit means for the looks. A unit "differs" if a look sees it in another way than the
  // look at the mixture does, or if only one of the two looks sees it.
  enum : uint8_t {
    kInMixture = 1,
    kSpecialInWords = 2,  // a special character, but some word of the vocabulary has it
    kLetter = 4,          // the look at letters sees it
    kLettersDiffer = 8,
    kChinese = 16,  // the look at Chinese sees it
    kChineseDiffers = 32,
  };

  template <typename Look>
  bool finds_words(std::u16string_view text, Look look) const;

  const Vocabulary& vocabulary_;
  std::array<uint8_t, 65536> units_;  // for each unit, what it means
};

}  // namespace kyt_sdk_impl
