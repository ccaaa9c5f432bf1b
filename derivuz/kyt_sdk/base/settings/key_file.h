// The key file: the keys that the library shares with its peers and its tools.
//
// It is kytsdk_keys.txt in the drive root, a plain text with one key a line: its name, a blank, and
// the key up to the end of the line. Lines that begin with '#' are comments.
//
//   # deciphers vocabulary.enc.txt: 16 characters
//   vocabulary 0123456789ABCDEF
//   # packet0 to packet9 decipher the packets of players' clients: see antibot_crypter.h
//   packet0 ABCDEF
//   # seal the keys of tickets: see include/kyt_sdk/ticket.h
//   ticket_public_key MIGfMA0GCSqGSIb3DQEBAQUAA4GN...
//   ticket_mask 5A
#pragma once

#include <string>
#include <string_view>

namespace kyt_sdk_impl {

inline constexpr char kKeyFile[] = "C:\\kytsdk_keys.txt";

// Returns the key of that name, or an empty text if there is none. Each call reads the file anew.
// It throws when memory or descriptors are short (shortage.h).
std::string read_key(std::string_view name);

}  // namespace kyt_sdk_impl
