/*
 * Tells whether a text is free of the vocabulary's words, searching it in up to four views that
 * each leave out certain units. The constructor works out once, for every 16-bit unit, how the
 * views treat it. contain() collects these bits while it builds the first view, and they show
 * which further views are worth a search.
 */
#include "derivuz/kyt_sdk/uic/engine/clean_texts.h"

#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/engine/looks.h"

namespace kyt_sdk_impl {

CleanTexts::CleanTexts(const Vocabulary& vocabulary, const SpecialCharacters& special_characters)
    : vocabulary_(vocabulary) {
  const LookAtMixture mixture{special_characters};
  for (uint32_t i = 0; i < units_.size(); ++i) {
    const auto unit = static_cast<char16_t>(i);
    const char16_t letter = LookAtLetters()(unit), chinese = LookAtChinese()(unit);
    // The bits are fixed here, so later changes to the special characters don't reach them.
    units_[unit] = (mixture(unit) ? kInMixture : 0) |
                   (!mixture(unit) && vocabulary.has_unit(lower_case(unit)) ? kSpecialInWords : 0) |
                   (letter ? kLetter : 0) | (letter != mixture(unit) ? kLettersDiffer : 0) |
                   (chinese ? kChinese : 0) | (chinese != mixture(unit) ? kChineseDiffers : 0);
  }
}

bool CleanTexts::contain(std::u16string_view text) const {
  UnitRoom<char16_t> room;
  char16_t* const mixture = room.make(text.size());
  size_t size = 0;
  unsigned all_units = 0;
  for (const char16_t unit : text) {
    mixture[size] = lower_case(unit);
    // The unit is written in any case, but kept only if `size` advances. Otherwise the next one
    // overwrites it.
    size += (units_[unit] & kInMixture) != 0;
    all_units |= units_[unit];
  }
  // The bits may come from different units. A text without letters has an empty view of letters,
  // and one without kLettersDiffer would show the same as the mixture, so both bits are needed for
  // another search.
  const auto has = [all_units](unsigned kinds) { return (all_units & kinds) == kinds; };
  return !vocabulary_.has_words({mixture, size}) &&
         !(has(kSpecialInWords) && finds_words(text, LookAtAll())) &&
         !(has(kLetter | kLettersDiffer) && finds_words(text, LookAtLetters())) &&
         !(has(kChinese | kChineseDiffers) && finds_words(text, LookAtChinese()));
}

template <typename Look>
bool CleanTexts::finds_words(std::u16string_view text, Look look) const {
  UnitRoom<char16_t> room;
  char16_t* const seen = room.make(text.size());
  size_t size = 0;
  for (const char16_t unit : text) {
    seen[size] = look(unit);
    // A look gives 0 for a unit to leave out, so the units around it become neighbours.
    size += seen[size] != 0;
  }
  return vocabulary_.has_words({seen, size});
}

}  // namespace kyt_sdk_impl
