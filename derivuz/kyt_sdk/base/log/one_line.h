// Keeps what players write from forging log lines.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "commlib/qollib/text/control_character.h"

namespace kyt_sdk_impl {

// The line, with blanks in the place of control characters but for its own end. If there are any,
// what it returns lies in `room`.
inline std::string_view one_line(std::string_view line, std::string* room) {
  constexpr auto is_control = QOL_LIB::is_control_character;
  const size_t length = line.size() - line.ends_with('\n');
  if (std::ranges::none_of(line.substr(0, length), is_control)) return line;
  *room = line;
  std::replace_if(room->begin(), room->begin() + length, is_control, ' ');
  return *room;
}

}  // namespace kyt_sdk_impl
