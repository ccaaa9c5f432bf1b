// Copies texts that come in the game's encoding, which the configuration names.
//
//   input.msg_len_ = copy_game_text(line.text, input.msg_);
//   input.msg_len_ = copy_game_text(line.msg, input.msg_, line.msg_len);
//
// As many characters are copied as fit, and a NUL behind them. Lengths, also the one returned,
// count bytes, or 16-bit units of UTF-16.
#pragma once

#include <cstddef>
#include <cstdint>

#include "derivuz/kyt_sdk/uic/request/game_encoding.h"

namespace kyt_sdk_impl {

uint32_t copy_game_text(const char* text, size_t length, char* place, size_t place_size);

// The text ends with a NUL, or where its length says. Null is an empty text.
template <size_t size>
uint32_t copy_game_text(const char* text, char (&place)[size], size_t length = SIZE_MAX) {
  return copy_game_text(text, length, place, size);
}

// The text stands in a field of its own, and may fill it whole.
template <size_t field_size, size_t size>
uint32_t copy_game_field(const char (&field)[field_size], char (&place)[size]) {
  return copy_game_text(field, field_size / unit_size(game_encoding()), place, size);
}

}  // namespace kyt_sdk_impl
