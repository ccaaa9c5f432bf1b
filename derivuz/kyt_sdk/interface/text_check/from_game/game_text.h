// Copies texts that a game has given, in the encoding that the setting user_input_code_ names.
//
//   input.msg_len_ = copy_game_text(line.text, input.msg_);
//   input.msg_len_ = copy_game_text(line.msg, input.msg_, line.msg_len);
//
// `place` gets as many whole characters as fit, and a NUL. `length` and the returned length count
// bytes, or 16-bit units if the encoding is UTF-16.
#pragma once

#include <cstddef>
#include <cstdint>

#include "derivuz/kyt_sdk/uic/request/game_encoding.h"

namespace kyt_sdk_impl {

uint32_t copy_game_text(const char* text, size_t length, char* place, size_t place_bytes);

// The text ends at its first NUL, or after `length` if no NUL comes before. Null is an empty text.
template <size_t size>
uint32_t copy_game_text(const char* text, char (&place)[size], size_t length = SIZE_MAX) {
  return copy_game_text(text, length, place, size);
}

// Copies a text that stands in an array of the game's record. It may fill the array, without a NUL.
template <size_t field_size, size_t size>
uint32_t copy_game_field(const char (&field)[field_size], char (&place)[size]) {
  return copy_game_text(field, field_size / unit_size(game_encoding()), place, size);
}

}  // namespace kyt_sdk_impl
