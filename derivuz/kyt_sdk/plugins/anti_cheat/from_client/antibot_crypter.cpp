/*
 * Enciphers and deciphers packages in place, with one of three ciphers and one of ten keys that
 * the package names by number. Both directions go through crypt(), which checks the numbers and
 * finds the key before it touches the data. The checksum is that of the plain data: encrypt()
 * takes it before the cipher runs, decrypt() after it. The keys are shared by all calls through
 * KeptKeys, and load_keys() reads them anew.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/antibot_crypter.h"

#include <array>
#include <cstring>
#include <iterator>
#include <string>

#include "commlib/cipher/ky_local.h"
#include "commlib/qollib/hash/crc.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/random.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/key_file.h"
#include "derivuz/kyt_sdk/plugins/kept_keys.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/channel/game_channel.ksb.h"

namespace kyt_sdk_impl::AntibotCrypter {
namespace {

constexpr uint32_t kServersPackage = 0x010A0008;

// The cipher's number in a package is the index here, so the order must stay the same as in the
// clients.
constexpr KyLocalCrypt kCiphers[] = {ky_local_subst_crypt, ky_local_mars_crypt, ky_local_rc6_crypt};
constexpr size_t kKeyLengths[] = {6, 7, 5, 6, 5, 3, 4, 5, 6, 9};

struct PacketKeys {
  PacketKeys() {
    for (size_t id = 0; id < texts.size(); ++id) {
      const std::string name = "packet" + std::to_string(id);
      texts[id] = read_key(name);
      // A key of the wrong length is logged and emptied, so from then on it counts as missing. One
      // that the file lacks is skipped without this line.
      if (texts[id].empty() || texts[id].size() == kKeyLengths[id]) continue;
      SDK_LOG(kLogError, "key %s must have %zu characters", name.c_str(), kKeyLengths[id]);
      texts[id].clear();
    }
  }

  std::array<std::string, std::size(kKeyLengths)> texts;  // empty where the file lacks the key
};

int32_t crypt(uint8_t cipher_id, uint8_t key_id, CipherDirection direction,
              std::span<uint8_t> data) {
  if (cipher_id >= std::size(kCiphers)) {
    if (direction == kEncipher) {
      SDK_LOG_LIMITED(kLogError, "Invalid encrypt func id|encrypt_func_id=%d", cipher_id);
    } else {
      SDK_LOG_LIMITED(kLogError, "invalid decrypt func id|decrypt_func_id=%d", cipher_id);
    }
    return kCipherUnknown;
  }
  if (key_id >= std::size(kKeyLengths)) {
    SDK_LOG_LIMITED(kLogError, "Bad encrypt key id|key_id=%d", key_id);
    return kPacketKeyUnknown;
  }
  const auto has_key = [key_id](const PacketKeys& keys) { return !keys.texts[key_id].empty(); };
  const auto keys = KeptKeys<PacketKeys>::get(has_key);
  if (!has_key(*keys)) {
    SDK_LOG_LIMITED(kLogError, "%s has no key packet%d: encrypted packages are refused", kKeyFile,
                    key_id);
    return kPacketKeyUnknown;
  }
  kCiphers[cipher_id](keys->texts[key_id].c_str(), direction, data.data(), data.size());
  return 0;
}

}  // namespace

void load_keys() { KeptKeys<PacketKeys>::read(); }

int32_t decrypt(const EncryptedPkgHead& head, std::span<uint8_t> data) {
  const int32_t result = crypt(head.dib_id_, head.key_id_, kDecipher, data);
  // crypt() gives kPacketKeyUnknown in two cases. With key 10 the data are plain and go on to the
  // checksum. With key 3 the file has no usable key, and the package is refused. An unknown cipher
  // is refused even with key 10, as crypt() looks at it first.
  const bool plain = result == kPacketKeyUnknown && head.key_id_ >= std::size(kKeyLengths);
  if (result != 0 && !plain) return result;
  const uint32_t found = QOL_LIB::checksum(data);
  if (found != head.pkg_crc_) {
    SDK_LOG_LIMITED(kLogError,
                    "decrypt crc32 verify fail|decrypt_func_id=%d, local_crc=%u, pkg_crc=%u",
                    head.dib_id_, found, head.pkg_crc_);
    return kChecksumWrong;
  }
  SDK_LOG(kLogInfo, "gamechannel pkg decrypt succ, fun_id=%u, key_id=%u, crc=%u", head.dib_id_,
          head.key_id_, found);
  return 0;
}

int32_t encrypt(uint8_t cipher_id, uint8_t key_id, std::span<uint8_t> data,
                GameYQChannelPkg& package) {
  if (data.size() > kMostBytes) {
    SDK_LOG(kLogError, "inlivad pkg len: %zu", data.size());
    return kBadArgument;
  }
  const uint32_t plain_checksum = QOL_LIB::checksum(data);
  const int32_t result = crypt(cipher_id, key_id, kEncipher, data);
  if (result != 0) return result;
  // The package is first touched here, when nothing can fail any more. This keeps the promise that
  // an error changes nothing.
  EncryptedPkg& hidden = package.select_body(kServersPackage).sc_en_pkg_;
  hidden.dib_id_ = cipher_id;
  hidden.key_id_ = key_id;
  hidden.pkg_crc_ = plain_checksum;
  hidden.pkg_len_ = static_cast<uint16_t>(data.size());
  // An empty span may have a null pointer, which memcpy() doesn't allow even for 0 bytes.
  if (!data.empty()) memcpy(hidden.pkg_data_, data.data(), data.size());
  return 0;
}

uint8_t random_cipher_id() { return kyt_sdk_random() % std::size(kCiphers); }
uint8_t random_key_id() { return kyt_sdk_random() % std::size(kKeyLengths); }

}  // namespace kyt_sdk_impl::AntibotCrypter
