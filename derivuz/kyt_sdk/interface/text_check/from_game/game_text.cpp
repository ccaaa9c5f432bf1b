#include "derivuz/kyt_sdk/interface/text_check/from_game/game_text.h"

#include <cstring>

#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

namespace kyt_sdk_impl {

uint32_t copy_game_text(const char* text, size_t length, char* place, size_t place_bytes) {
  const TextEncoding encoding = game_encoding();
  const size_t unit = unit_size(encoding);
  const size_t room = place_bytes / unit - 1;
  size_t copied = 0;
  if (text) {
    // A text that is too long is cut between two characters. Half a character could not be
    // converted to another encoding, and the vocabulary would not recognise it.
    copied = length <= room ? UserText::length(encoding, text, length)
                            : UserText::fitting_length(encoding, text, room);
    memcpy(place, text, copied * unit);
  }
  memset(place + copied * unit, 0, unit);
  return static_cast<uint32_t>(copied);
}

}  // namespace kyt_sdk_impl
