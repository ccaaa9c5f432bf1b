// Makes packets like those of a client's protection module, byte by byte.
//
//   merged({package(7, "one"), encrypted(2, 4, package(8, "two"))})
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "commlib/cipher/ky_local.h"
#include "commlib/qollib/hash/crc.h"
#include "testing/backend/wire_bytes.h"

namespace kyt_sdk_impl::packets {

template <class Number>
std::string number(Number value) {
  return WireWriter().number(value).take();
}
inline std::string u8(uint8_t value) { return number(value); }
inline std::string u16(uint16_t value) { return number(value); }
inline std::string u32(uint32_t value) { return number(value); }
inline std::string zeros(size_t count) { return std::string(count, '\0'); }

inline uint32_t checksum(const std::string& bytes) {
  return ~QOL_LIB::crc32(0xFFFFFFFF, bytes.data(), bytes.size());
}

// Makes a package of the game's channel.
inline std::string package(uint32_t command, const std::string& body, uint32_t version = 1) {
  const auto length = static_cast<uint16_t>(20 + body.size());
  return u32(version) + u16(length) + u32(command) + u32(77) + u32(0) + u16(0) + body;
}

// AntiCheatRoad writes these keys into the key file. antibot_crypter.h tells how long each must be.
inline const std::vector<std::string> kKeys = {"key--0", "key---1", "key-2", "key--3", "key-4",
                                               "ke5",    "key6",    "key-7", "key--8", "key-----9"};

inline std::string hidden(uint8_t cipher, uint8_t key, uint32_t checksum, const std::string& data) {
  return package(0x010A0009, u8(cipher) + u8(key) + u32(checksum) +
                                 u16(static_cast<uint16_t>(data.size())) + data);
}

inline std::string encrypted(uint8_t cipher, uint8_t key, const std::string& plain) {
  constexpr KyLocalCrypt kCiphers[] = {ky_local_subst_crypt, ky_local_mars_crypt,
                                       ky_local_rc6_crypt};
  std::string data = plain;
  kCiphers[cipher](kKeys[key].c_str(), kEncipher, data.data(), data.size());
  return hidden(cipher, key, checksum(plain), data);
}

inline std::string merged(const std::vector<std::string>& packages) {
  std::string body = u8(static_cast<uint8_t>(packages.size()));
  for (const std::string& one : packages) body += u32(static_cast<uint32_t>(one.size())) + one;
  return package(0x010A001B, body + u32(1) + u32(2));
}

inline std::string with_account(const std::string& carried) {
  return package(0x010A0023,
                 "openid" + zeros(58) + u16(static_cast<uint16_t>(carried.size())) + carried);
}

inline std::string piece(const std::string& data) {
  const std::string length = u16(static_cast<uint16_t>(data.size()));
  return package(0x10000000, u32(checksum(data)) + u8(1) + u8(0) + u16(16384) + length + data);
}

}  // namespace kyt_sdk_impl::packets
