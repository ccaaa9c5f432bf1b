// Some editors put a byte order mark in front of a text in UTF-8. It would spoil the first line.
#pragma once

#include <string>

namespace QOL_LIB {

inline void drop_byte_order_mark(std::string* text) {
  if (text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
}

}  // namespace QOL_LIB
