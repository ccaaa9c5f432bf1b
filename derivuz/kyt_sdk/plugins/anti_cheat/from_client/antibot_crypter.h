// AntibotCrypter hides packages between the SDK and the protection module in a player's client.
//
//   if (AntibotCrypter::decrypt(head, data) == 0) read(data);
//
// Both sides hold the same ten keys. Here they stand in the key file (base/settings/key_file.h) as
// packet0 to packet9, and have 6, 7, 5, 6, 5, 3, 4, 5, 6 and 9 characters. Any number of threads
// may call in.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/protocol/channel/client_packages.ksb.h"

struct GameYQChannelPkg;

namespace kyt_sdk_impl::AntibotCrypter {

inline constexpr size_t kMostBytes = sizeof(EncryptedPkg::pkg_data_);

// Reads the keys anew. A package is refused for as long as the file lacks its key.
void load_keys();

// Deciphers the data of a client's package in place and checks them against its checksum. 0,
// kCipherUnknown, kPacketKeyUnknown or kChecksumWrong.
int32_t decrypt(const EncryptedPkgHead& head, std::span<uint8_t> data);

// Makes a package for a client. The data are enciphered in place. 0, kCipherUnknown,
// kPacketKeyUnknown, or kBadArgument for more than kMostBytes; then nothing was changed.
int32_t encrypt(uint8_t cipher_id, uint8_t key_id, std::span<uint8_t> data,
                GameYQChannelPkg& package);

// A cipher and a key for those to whom it does not matter which.
uint8_t random_cipher_id();
uint8_t random_key_id();

}  // namespace kyt_sdk_impl::AntibotCrypter
