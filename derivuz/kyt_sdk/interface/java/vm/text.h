// Between Java's texts, which are UTF-16, and the library's. JNI's own "UTF" is not UTF-8: it
// writes an emoji as six bytes, and takes no bad one. So it is never used for a text.
#pragma once

#include <string>
#include <string_view>

#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"

namespace kyt_sdk_impl::java {

// Half a pair becomes U+FFFD. So does a NUL, behind which a dirty word could hide. What GBK
// doesn't have becomes '?'. It throws while the system can't convert GBK at all.
std::string encode(std::u16string text, TextEncoding encoding);

// A byte that is no part of a character becomes U+FFFD.
std::u16string decode(std::string_view bytes, TextEncoding encoding);

}  // namespace kyt_sdk_impl::java
