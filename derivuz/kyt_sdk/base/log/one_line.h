// Texts that players write may hold line ends. Without one_line(), players could write log lines of
// their own.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "commlib/qollib/text/control_character.h"

namespace kyt_sdk_impl {

// Returns the line with a blank in the place of each control character. Only a line feed at its end
// stays. If there is something to replace, the result lies in `room`.
inline std::string_view one_line(std::string_view line, std::string* room) {
  constexpr auto is_control = QOL_LIB::is_control_character;
  const size_t length = line.size() - line.ends_with('\n');
  if (std::ranges::none_of(line.substr(0, length), is_control)) return line;
  *room = line;
  std::replace_if(room->begin(), room->begin() + length, is_control, ' ');
  return *room;
}

}  // namespace kyt_sdk_impl
