// What goes into a check of a player's text, and what comes out.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"

namespace kyt_sdk_impl {

// The word types that a caller asks for. If it asks for none, words of all types count.
class WordTypes {
 public:
  void insert(uint32_t type) {
    all_ = false;
    if (type < 16) types_ |= 1u << type;  // a vocabulary has no others
  }
  bool contain(uint8_t type) const { return all_ || (types_ >> type & 1); }

 private:
  bool all_ = true;
  uint32_t types_ = 0;
};

struct UicCheckRequest {
  int32_t door_level = 1;   // words below this level don't count
  bool if_replace = false;  // mask all dirty words; else the check may end with the first one
  uint32_t local_language = 0;
  WordTypes word_types = {};
};

struct UicVerdict {
  int32_t code = 0;  // 0, or why the vocabulary couldn't judge the text

  // 0: clean. 1: dirty, because a word of the highest level was found or the text can't be read.
  // 2: dirty for any other reason.
  uint32_t result = 0;

  // The level of the word that was judged last; 0 if there was none, or if that word turned out not
  // to count. If `code` isn't 0, the level means nothing.
  uint32_t level = 0;

  // The length of the text with its NUL, in bytes or units of UTF-16. An empty text has 0, or 1 if
  // there were no words to judge it by.
  uint64_t length = 0;
};

// Each comes from the field of the same name in the game's configuration.
struct UicCheckSettings {
  TextEncoding user_input_code_ = TextEncoding::kUtf8;
  bool if_shield_when_reload_ = true;  // every text is dirty until there is a vocabulary
  bool if_conv_error_punish_ = true;   // a text that can't be converted is dirty

  // Each leaves out one of the ways in which TextCheck looks at a text.
  bool exclude_check_english_ = false;
  bool exclude_check_chinese_ = false;
  bool exclude_check_mixture_ = false;
};

}  // namespace kyt_sdk_impl
