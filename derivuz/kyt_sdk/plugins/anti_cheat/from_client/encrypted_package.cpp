// A package that hides another one.
#include <utility>
#include <vector>

#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/antibot_crypter.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"

namespace kyt_sdk_impl {

int32_t proc_holmire_encrypt_pkg(SpecialPackage& package) {
  EncryptedPkgHead head;
  std::span<const uint8_t> hidden;
  int32_t result = head.unpack(package.body);
  if (result == 0)
    result = take_bytes(package.body, head.pkg_len_, AntibotCrypter::kMostBytes, &hidden);
  if (result != 0) return result;

  // The packet is the game's, so a copy is deciphered. The thread keeps the memory for its next
  // packet. It is taken away meanwhile: another hidden package may lie in this one, and the
  // game may be called on the way and call in again.
  struct Spare {
    std::vector<uint8_t> bytes;
  };
  std::vector<uint8_t>& spare = QOL_LIB::thread_own<Spare>().bytes;
  std::vector<uint8_t> plain = std::exchange(spare, {});
  plain.assign(hidden.begin(), hidden.end());
  result = AntibotCrypter::decrypt(head, plain);
  if (result == 0) result = package.proc_inner(plain);
  spare = std::move(plain);
  return result;
}

}  // namespace kyt_sdk_impl
