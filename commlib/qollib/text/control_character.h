// Players choose names and texts that appear in log lines and bills. With a line feed, such a text
// could forge another line there. With an escape sequence, it could control the operator's
// terminal.
#pragma once

namespace QOL_LIB {

// Returns whether the byte is an ASCII control character. In UTF-8 and GBK, characters of several
// bytes contain none.
constexpr bool is_control_character(char byte) {
  return (byte >= 0 && byte < ' ') || byte == '\x7F';
}

}  // namespace QOL_LIB
