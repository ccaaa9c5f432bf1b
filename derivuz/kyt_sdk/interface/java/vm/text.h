// Converts texts between Java's UTF-16 and the encodings of the library. JNI has functions for
// that, but their "UTF" is not UTF-8: an emoji has six bytes in it, and with a text that isn't
// valid, anything may happen. So the library never uses these functions for texts.
#pragma once

#include <string>
#include <string_view>

#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"

namespace kyt_sdk_impl::java {

// Converts a text of Java. Half of a surrogate pair becomes U+FFFD, and so does a NUL: the text
// check would take it for the end, and miss a dirty word behind it. A character that GBK doesn't
// have becomes '?'. Throws if the system can't convert to GBK at all.
std::string encode(std::u16string text, TextEncoding encoding);

// Converts a text for Java. In UTF-8 and GBK, each byte that isn't part of a character becomes
// U+FFFD. UTF-16 isn't checked.
std::u16string decode(std::string_view bytes, TextEncoding encoding);

}  // namespace kyt_sdk_impl::java
