#include "commlib/cipher/ky_local.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

#include "commlib/qollib/text/hex_text.h"

namespace {

// `hidden` is "0123456789abcdefghij", enciphered with the key "player". It must never change, since
// players' clients and the backend have the same ciphers.
const struct {
  const char* name;
  KyLocalCrypt cipher;
  const char* hidden;
} kCiphers[] = {
    {"RC6", ky_local_rc6_crypt, "bbdf7dd263f184cc4e444f4ea3e32850e7fea81f"},
    {"MARS", ky_local_mars_crypt, "6a9f59b943846ab8ba9c259fd9f4f7df02c58a96"},
    {"substitution", ky_local_subst_crypt, "71f60446168603f339e606d78ea3fe02a61995ff"},
};

std::string crypt(KyLocalCrypt cipher, const std::string& key, int direction, std::string data) {
  cipher(key.c_str(), direction, data.data(), data.size());
  return data;
}

std::string some_data(size_t length) {
  std::string data;
  for (size_t i = 0; i < length; ++i) data += static_cast<char>(i * 7);
  return data;
}

TEST(KyLocal, HidesDataAsTheOtherEndExpects) {
  for (const auto& [name, cipher, hidden] : kCiphers) {
    const std::string data = crypt(cipher, "player", kEncipher, "0123456789abcdefghij");
    EXPECT_EQ(QOL_LIB::hex_text(data.data(), data.size()), hidden) << name;
  }
}

TEST(KyLocal, GivesBackDataOfAnyLength) {
  for (const auto& [name, cipher, hidden] : kCiphers) {
    for (size_t length = 0; length <= 50; ++length) {
      const std::string data = some_data(length);
      const std::string enciphered = crypt(cipher, "a key", kEncipher, data);
      EXPECT_EQ(crypt(cipher, "a key", kDecipher, enciphered), data) << name << length;
    }
  }
}

TEST(KyLocal, TakesSixteenCharactersOfTheKey) {
  const std::string data = some_data(40);
  for (const auto& [name, cipher, hidden] : kCiphers) {
    const std::string enciphered = crypt(cipher, "0123456789abcdef", kEncipher, data);
    EXPECT_EQ(crypt(cipher, "0123456789abcdefg", kEncipher, data), enciphered) << name;
    EXPECT_NE(crypt(cipher, "0123456789abcde", kEncipher, data), enciphered) << name;
  }
}

TEST(KyLocal, ASubstitutionTakesNoByteTwice) {
  std::string all;
  for (int byte = 0; byte < 256; ++byte) all += static_cast<char>(byte);
  const std::string hidden = crypt(ky_local_subst_crypt, "player", kEncipher, all);
  EXPECT_EQ(std::set<char>(hidden.begin(), hidden.end()).size(), 256u);
}

}  // namespace
