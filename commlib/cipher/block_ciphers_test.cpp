#include <gtest/gtest.h>

#include <string>

#include "commlib/cipher/mars.h"
#include "commlib/cipher/rc6.h"

namespace ky_cipher {
namespace {

std::array<uint8_t, 16> from_hex(const std::string& text) {
  std::array<uint8_t, 16> bytes;
  for (size_t i = 0; i < bytes.size(); ++i) {
    bytes[i] = static_cast<uint8_t>(std::stoi(text.substr(2 * i, 2), nullptr, 16));
  }
  return bytes;
}

struct Vector {
  const char *key, *plain, *enciphered;
};

template <typename Cipher>
void expect(const Vector& vector) {
  const Cipher cipher(from_hex(vector.key));
  auto block = from_hex(vector.plain);
  cipher.encipher(block.data());
  EXPECT_EQ(block, from_hex(vector.enciphered)) << vector.key;
  cipher.decipher(block.data());
  EXPECT_EQ(block, from_hex(vector.plain)) << vector.key;
}

TEST(Rc6, GivesThePublishedVectors) {
  const Vector kVectors[] = {
      {"00000000000000000000000000000000", "00000000000000000000000000000000",
       "8fc3a53656b1f778c129df4e9848a41e"},
      {"0123456789abcdef0112233445566778", "02132435465768798a9bacbdcedfe0f1",
       "524e192f4715c6231f51f6367ea43f18"},
  };
  for (const Vector& vector : kVectors) expect<Rc6>(vector);
}

TEST(Mars, GivesThePublishedVectors) {
  const Vector kVectors[] = {
      {"80000000000000000000000000000000", "00000000000000000000000000000000",
       "b3e2ad5608ac1b6733a7cb4fdf8f9952"},
      {"00000000000000000000000000000000", "00000000000000000000000000000000",
       "dcc07b8dfb0738d6e30a22dfcf27e886"},
      {"00000000000000000000000000000000", "dcc07b8dfb0738d6e30a22dfcf27e886",
       "33caffbddc7f1dda0f9c15fa2f30e2ff"},
      {"cb14a1776abbc1cdafe7243def2cea02", "f94512a9b42d034ec4792204d708a69b",
       "225da2cb64b73f79069f21a5e3cb8522"},
      {"86edf4da31824cabef6a4637c40b0bab", "4df955ad5b398d66408d620a2b27e1a9",
       "a4b737340ae6d2cafd930ba97d86129f"},
  };
  for (const Vector& vector : kVectors) expect<Mars>(vector);
}

}  // namespace
}  // namespace ky_cipher
