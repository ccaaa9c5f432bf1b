// UicMydirty, the dirty-word engine: judges players' texts by a vocabulary.
//
//   const UicMydirty engine(vocabulary, special_characters, settings);
//   const UicVerdict verdict = engine.uic_check({.if_replace = true}, text);
//
// An engine never changes: what is new goes into a new engine (see UicEngineMgr). So
// any number of threads may check texts at once, each its own. A check allocates nothing,
// unless its text is longer than a chat line can be.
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
  // Why a text isn't judged by the vocabulary. The log shows the numbers.
  enum NotJudged : int32_t {
    kInvalid = -1,           // no text; or an unknown encoding: the text is dirty
    kFirstLoadRuns = -2,     // every text is dirty
    kEmptyVocabulary = -5,   // the same
    kUnreadableText = 1000,  // it can't be converted: dirty, if the settings want it so
  };

  // `vocabulary` is null while the first one loads.
  UicMydirty(std::shared_ptr<const Vocabulary> vocabulary,
             std::shared_ptr<const SpecialCharacters> special_characters,
             const UicCheckSettings& settings);

  const Vocabulary* vocabulary() const { return vocabulary_.get(); }

  // Checks a terminated text in the encoding of the settings, and masks its dirty
  // words in place if asked to. The verdict's code is 0 or a NotJudged.
  UicVerdict uic_check(const UicCheckRequest& request, char* text) const;

  // The rule for texts before a check: 0 when the text has its end where `length`
  // says, and is below 2048 bytes or 1024 UTF-16 units; else -1.
  int32_t uic_dirty_check_length(const char* text, uint32_t length) const;

 private:
  const std::shared_ptr<const Vocabulary> vocabulary_;
  const std::shared_ptr<const SpecialCharacters> special_characters_;
  const UicCheckSettings settings_;
  std::optional<CleanTexts> clean_texts_;
};

}  // namespace kyt_sdk_impl
