// Players choose names and texts that stand in log lines. With a line feed in one they could forge
// further lines, and with an escape sequence rule the operator's terminal.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

namespace kyt_sdk_impl {

// The line, with blanks in the place of control characters but for its own end. If there are any,
// what it returns lies in `room`.
inline std::string_view one_line(std::string_view line, std::string* room) {
  const auto is_control = [](char byte) { return (byte >= 0 && byte < ' ') || byte == '\x7F'; };
  const size_t length = line.size() - line.ends_with('\n');
  if (std::ranges::none_of(line.substr(0, length), is_control)) return line;
  *room = line;
  std::replace_if(room->begin(), room->begin() + length, is_control, ' ');
  return *room;
}

}  // namespace kyt_sdk_impl
