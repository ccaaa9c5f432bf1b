// What goes into a check of a player's text, and what comes out.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"

namespace kyt_sdk_impl {

// The word types that a caller asks for. Without any, words of all types count.
class WordTypes {
 public:
  void insert(uint32_t type) {
    all_ = false;
    if (type < 16) types_ |= 1u << type;
  }
  bool contain(uint8_t type) const { return all_ || (types_ >> type & 1); }

 private:
  bool all_ = true;
  uint32_t types_ = 0;
};

struct UicCheckRequest {
  int32_t door_level = 1;   // words below this level don't count
  bool if_replace = false;  // mask what is dirty
  uint32_t local_language = 0;
  WordTypes word_types = {};
};

struct UicVerdict {
  int32_t code = 0;     // 0, or why the text couldn't be judged by the vocabulary
  uint32_t result = 0;  // 0 clean; dirty: 1 with a word of the highest level, else 2
  uint32_t level = 0;   // of the word that was judged last
  uint64_t length = 0;  // the text with its end, in bytes or UTF-16 units; 0 when it is empty
};

// They come from the fields of the same names in the game's configuration.
struct UicCheckSettings {
  TextEncoding user_input_code_ = TextEncoding::kUtf8;
  bool if_shield_when_reload_ = true;  // every text is dirty until there is a vocabulary
  bool if_conv_error_punish_ = true;   // so is a text that can't be converted
  bool exclude_check_english_ = false;
  bool exclude_check_chinese_ = false;
  bool exclude_check_mixture_ = false;
};

}  // namespace kyt_sdk_impl
