// TextCheck judges one text by a vocabulary, and masks what is dirty in it.
//
//   TextCheck check(vocabulary, request, text);
//   check.run(settings, special_characters);
//   check.conclude(&verdict);
//
// It looks at the text in four ways, each of which sees the masks of those before:
// as it stands; its letters alone; its Chinese alone, simplified; and without the
// special characters. So "b-a.d" and "ＢＡＤ" are found as well as "bad".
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
  bool judge(const Vocabulary::Word& word, size_t first, size_t last);
  bool applies(const WordInfo& info) const;
  bool stands_alone(size_t first, size_t last) const;

  const Vocabulary& vocabulary_;
  const UicCheckRequest& request_;
  UserText& text_;
  bool dirty_ = false;
  uint32_t highest_level_ = 0;
  uint32_t last_level_ = 0;
};

}  // namespace kyt_sdk_impl
