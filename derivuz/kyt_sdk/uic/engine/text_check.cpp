#include "derivuz/kyt_sdk/uic/engine/text_check.h"

#include <algorithm>

#include "derivuz/kyt_sdk/uic/engine/looks.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kHighestLevel = 15;

}  // namespace

void TextCheck::run(const UicCheckSettings& settings, const SpecialCharacters& special_characters) {
  look(LookAtAll());
  if (!settings.exclude_check_english_) look(LookAtLetters());
  if (!settings.exclude_check_chinese_) look(LookAtChinese());
  if (!settings.exclude_check_mixture_) look(LookAtMixture{special_characters});
}

void TextCheck::conclude(UicVerdict* verdict) const {
  if (dirty_) verdict->result = highest_level_ == kHighestLevel ? 1 : 2;
  verdict->level = last_level_;
}

template <typename Look>
void TextCheck::look(Look look) {
  // The units that the look sees, and the place of each in the text.
  const std::u16string_view text = text_.units();
  UnitRoom<char16_t> seen_room;
  UnitRoom<uint16_t> places_room;
  char16_t* const seen = seen_room.make(text.size());
  uint16_t* const places = places_room.make(text.size());
  size_t size = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    seen[size] = look(text[i]);
    places[size] = static_cast<uint16_t>(i);
    size += seen[size] != 0;
  }

  vocabulary_.search({seen, size}, [&](const Vocabulary::Word& word, size_t offset) {
    return judge(word, places[offset], places[offset + word.length - 1]);
  });
}

bool TextCheck::judge(const Vocabulary::Word& word, size_t first, size_t last) {
  for (const WordInfo& info : vocabulary_.infos(word)) {
    if (!applies(info)) continue;
    // A word of letters must stand alone, unless its rule lets it stand anywhere.
    if (word.all_letters && info.exclude_space_check == 0 && !stands_alone(first, last)) {
      // Games get the level of the word that was judged last, also when an earlier one was dirty.
      last_level_ = 0;
      continue;
    }
    dirty_ = true;
    last_level_ = info.level;
    highest_level_ = std::max<uint32_t>(highest_level_, info.level);
    if (!request_.if_replace) return false;
    text_.mask(first, last);
  }
  return true;
}

bool TextCheck::applies(const WordInfo& info) const {
  return info.level >= request_.door_level &&
         (info.local_language == 0 || info.local_language == request_.local_language) &&
         (info.word_type == 0 || request_.word_types.contain(info.word_type));
}

bool TextCheck::stands_alone(size_t first, size_t last) const {
  const std::u16string_view text = text_.units();
  if (first > 0 && is_letter(text[first - 1])) return false;
  if (last + 1 < text.size() && is_letter(text[last + 1])) return false;
  return std::none_of(text.begin() + first, text.begin() + last + 1, is_chinese);
}

}  // namespace kyt_sdk_impl
