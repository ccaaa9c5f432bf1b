// Players choose names and texts that stand in log lines and bills. With a line feed in one they
// could forge further lines, and with an escape sequence rule the operator's terminal.
#pragma once

namespace QOL_LIB {

// One of ASCII's. No byte of a longer character in UTF-8 or GBK is one.
constexpr bool is_control_character(char byte) {
  return (byte >= 0 && byte < ' ') || byte == '\x7F';
}

}  // namespace QOL_LIB
