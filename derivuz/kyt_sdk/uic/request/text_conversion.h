// The backend reads and writes UTF-8. Here the game's texts are brought into it and back.
//
//   char utf8[1024];
//   if (game_text_to_utf8(game_encoding(), input.msg_, utf8) != 0) ...
//
// A text of the game ends with its first NUL or, without one, where its span ends.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/uic/request/game_encoding.h"

namespace kyt_sdk_impl {

// Converts a text, and returns 0. If the text already has more bytes or units than fit into `utf8`,
// it is first cut behind a whole character.
//
// Returns -1 if the text can't be converted, or if it no longer fits because some characters are
// longer in UTF-8. `utf8` then holds the characters that were converted before the failure. An
// encoding that doesn't exist is no failure, but makes `utf8` empty: the request is then sent
// without this text.
int32_t game_text_to_utf8(TextEncoding encoding, std::span<const char> text, std::span<char> utf8);

// Replaces a text by the one that the backend made of it, and returns the new length in bytes or
// units. If the backend's text can't be converted, masks the old one from end to end instead.
size_t replace_game_text(TextEncoding encoding, const char* utf8, std::span<char, 2048> text);

}  // namespace kyt_sdk_impl
