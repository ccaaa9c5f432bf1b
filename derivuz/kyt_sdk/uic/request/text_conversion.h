// The backend reads and writes UTF-8. Here the game's texts are brought into it and back.
//
//   char utf8[1024];
//   if (game_text_to_utf8(game_encoding(), input.msg_, utf8) != 0) ...
//
// Each text ends with a NUL inside its place, or with that place. What doesn't fit is cut, behind
// a whole character.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/uic/request/game_encoding.h"

namespace kyt_sdk_impl {

// 0, or -1 for a text that can't be converted or gets too long: `utf8` then holds its beginning.
// It is empty for an encoding that doesn't exist.
int32_t game_text_to_utf8(TextEncoding encoding, std::span<const char> text, std::span<char> utf8);

// Replaces a text by what the backend made of it, and returns its new length in bytes, or
// units of UTF-16. If that can't be converted, the whole text is masked.
size_t replace_game_text(TextEncoding encoding, const char* utf8, std::span<char, 2048> text);

}  // namespace kyt_sdk_impl
