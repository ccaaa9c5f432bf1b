// UicMydirty, the dirty-word engine: judges players' texts by a vocabulary.
//
//   const UicMydirty engine(vocabulary, special_characters, settings);
//   const UicVerdict verdict = engine.uic_check({.if_replace = true}, text);
//
// An engine never changes: a new vocabulary or new settings need a new engine (see UicEngineMgr).
// So any number of threads may check texts at once, as long as each has a text of its own. A check
// allocates nothing, unless its text is longer than a chat line can be.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "derivuz/kyt_sdk/uic/engine/clean_texts.h"
#include "derivuz/kyt_sdk/uic/engine/uic_check.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/special_characters.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary.h"

namespace kyt_sdk_impl {

class UicMydirty {
 public:
  // Why the vocabulary didn't judge a text. The text then counts as dirty, but an unreadable one
  // only if if_conv_error_punish_ is set. The log shows the numbers.
  enum NotJudged : int32_t {
    kInvalid = -1,           // the encoding is unknown, or the text is null and counts as clean
    kFirstLoadRuns = -2,     // there is no vocabulary yet
    kEmptyVocabulary = -5,   // the vocabulary has no words
    kUnreadableText = 1000,  // the text can't be converted into 16-bit units
  };

  // `vocabulary` is null while the first one loads.
  UicMydirty(std::shared_ptr<const Vocabulary> vocabulary,
             std::shared_ptr<const SpecialCharacters> special_characters,
             const UicCheckSettings& settings);

  const Vocabulary* vocabulary() const { return vocabulary_.get(); }

  // Checks a text that has the encoding of the settings and ends with a NUL. If the request says
  // so, masks its dirty words in place. The verdict's code is 0 or a NotJudged.
  UicVerdict uic_check(const UicCheckRequest& request, char* text) const;

  // Applies the rule for texts before a check. Returns 0 if the text's NUL stands where `length`
  // says, and `length` is below 2048 bytes or, for UTF-16, 1024 units. Else returns -1. `length`
  // may count the NUL or not, and 0 means that the caller doesn't know it.
  int32_t uic_dirty_check_length(const char* text, uint32_t length) const;

 private:
  const std::shared_ptr<const Vocabulary> vocabulary_;
  const std::shared_ptr<const SpecialCharacters> special_characters_;
  const UicCheckSettings settings_;
  std::optional<CleanTexts> clean_texts_;
};

}  // namespace kyt_sdk_impl
