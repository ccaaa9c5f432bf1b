// AntibotCrypter deciphers packages from the protection module in a player's client, and enciphers
// packages for it.
//
//   if (AntibotCrypter::decrypt(head, data) == 0) read(data);
//
// Both sides have the same ten keys. The library reads them from the key file
// (base/settings/key_file.h), where they are called packet0 to packet9 and have 6, 7, 5, 6, 5, 3,
// 4, 5, 6 and 9 characters. Any thread may call these functions.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/protocol/channel/client_packages.ksb.h"

struct GameYQChannelPkg;

namespace kyt_sdk_impl::AntibotCrypter {

inline constexpr size_t kMostBytes = sizeof(EncryptedPkg::pkg_data_);

// Reads the keys again. If the file lacks a key, packages enciphered with it are refused.
void load_keys();

// Deciphers the data of a client's package in place, and compares them with the package's checksum.
// If the key's id is above 9, the data are plain. Returns 0, kCipherUnknown, kPacketKeyUnknown or
// kChecksumWrong.
int32_t decrypt(const EncryptedPkgHead& head, std::span<uint8_t> data);

// Makes an enciphered package for a client. Protection modules understand such packages, but the
// library sends none at present. The data are enciphered in place. Returns 0, kCipherUnknown,
// kPacketKeyUnknown, or kBadArgument for more than kMostBytes. After an error, nothing has been
// changed.
int32_t encrypt(uint8_t cipher_id, uint8_t key_id, std::span<uint8_t> data,
                GameYQChannelPkg& package);

// Choose a cipher and a key for encrypt(). The client understands all of them.
uint8_t random_cipher_id();
uint8_t random_key_id();

}  // namespace kyt_sdk_impl::AntibotCrypter
