// TextCheck judges one text by a vocabulary, and masks what is dirty in it.
//
//   TextCheck check(vocabulary, request, text);
//   check.run(settings, special_characters);
//   check.conclude(&verdict);
//
// It looks at the text in four ways (looks.h), one after the other: as it stands; its letters
// alone; its Chinese characters alone, simplified; and without its special characters. So "b-a.d"
// and "ＢＡＤ" are found as well as "bad". Each look sees the masks of the looks before it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/engine/uic_check.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/special_characters.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary.h"

namespace kyt_sdk_impl {

class TextCheck {
 public:
  TextCheck(const Vocabulary& vocabulary, const UicCheckRequest& request, UserText& text)
      : vocabulary_(vocabulary), request_(request), text_(text) {}

  void run(const UicCheckSettings& settings, const SpecialCharacters& special_characters);

  // Fills in the result and the level.
  void conclude(UicVerdict* verdict) const;

 private:
  template <typename Look>
  void look(Look look);
  // Judges a word that was found from unit `first` to unit `last` of the text. Returns false if
  // this look needs no further word.
  bool judge(const Vocabulary::Word& word, size_t first, size_t last);
  bool applies(const WordInfo& info) const;
  // Returns whether no letter touches the word, and no Chinese character stands within it.
  bool stands_alone(size_t first, size_t last) const;

  const Vocabulary& vocabulary_;
  const UicCheckRequest& request_;
  UserText& text_;
  bool dirty_ = false;
  uint32_t highest_level_ = 0;
  uint32_t last_level_ = 0;
};

}  // namespace kyt_sdk_impl
