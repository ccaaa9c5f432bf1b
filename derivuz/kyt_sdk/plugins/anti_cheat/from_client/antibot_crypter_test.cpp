/*
 * Checks the crypter without the way through the plugin: what encrypt() makes is compared with the
 * helpers in packets, and then given back to decrypt(). The other tests cover refused arguments
 * and the random choice of a cipher and a key. The fixture supplies the key file's keys and one
 * large package that the calls of a test fill again and again.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/antibot_crypter.h"

#include <set>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "derivuz/kyt_sdk/protocol/channel/game_channel.ksb.h"

namespace kyt_sdk_impl {
namespace {

class Crypter : public AntiCheatRoad {
 protected:
  static std::span<uint8_t> bytes(std::string& text) {
    return {reinterpret_cast<uint8_t*>(text.data()), text.size()};
  }
  // This record is too large for the stack.
  const std::unique_ptr<GameYQChannelPkg> package_ = std::make_unique<GameYQChannelPkg>();
};

TEST_F(Crypter, DeciphersWhatItHasEnciphered) {
  for (uint8_t cipher = 0; cipher < 3; ++cipher) {
    for (uint8_t key = 0; key < 10; ++key) {
      // The data must be longer than a cipher's block, so that whole blocks and a rest are both
      // tried.
      const std::string plain = packets::package(7, "more than a block of it");
      std::string data = plain;
      ASSERT_EQ(AntibotCrypter::encrypt(cipher, key, bytes(data), *package_), 0);
      EXPECT_NE(data, plain);
      EXPECT_EQ(package_->head_.cmd_, 0x010A0008u);
      const EncryptedPkg& hidden = package_->body_.sc_en_pkg_;
      EXPECT_EQ(packets::hidden(hidden.dib_id_, hidden.key_id_, hidden.pkg_crc_, data),
                packets::encrypted(cipher, key, plain));
      EXPECT_EQ(std::string(reinterpret_cast<const char*>(hidden.pkg_data_), hidden.pkg_len_),
                data);

      // A client's package would bring the same numbers, so the head is filled from the package
      // just made.
      const EncryptedPkgHead head = {{}, cipher, key, hidden.pkg_crc_, hidden.pkg_len_};
      EXPECT_EQ(AntibotCrypter::decrypt(head, bytes(data)), 0);
      EXPECT_EQ(data, plain);
    }
  }
}

TEST_F(Crypter, ChangesNothingThatItCannotHide) {
  const struct {
    const char* what;
    uint8_t cipher;
    uint8_t key;
    size_t length;
    int32_t result;
  } kCases[] = {
      {"no such cipher", 3, 0, 10, kCipherUnknown},
      {"no such key", 2, 10, 10, kPacketKeyUnknown},
      {"too long", 2, 0, 32768, kBadArgument},
  };
  // Each case has one wrong argument. Key 10 is refused here, although decrypt() takes it as a
  // sign of plain data.
  for (const auto& c : kCases) {
    const std::string plain(c.length, 'x');
    std::string data = plain;
    EXPECT_EQ(AntibotCrypter::encrypt(c.cipher, c.key, bytes(data), *package_), c.result) << c.what;
    EXPECT_EQ(data, plain) << c.what;
  }
}

TEST_F(Crypter, ChoosesAmongAllCiphersAndKeys) {
  std::set<int> ciphers;
  std::set<int> keys;
  // With 1000 even draws, the chance that one of ten keys is missing is about 10 × 0.9^1000, or
  // 10^-45.
  for (int i = 0; i < 1000; ++i) {
    ciphers.insert(AntibotCrypter::random_cipher_id());
    keys.insert(AntibotCrypter::random_key_id());
  }
  EXPECT_EQ(ciphers, (std::set{0, 1, 2}));
  EXPECT_EQ(keys, (std::set{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}));
}

}  // namespace
}  // namespace kyt_sdk_impl
