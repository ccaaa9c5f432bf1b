// A package that hides another one.
#include <utility>
#include <vector>

#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/antibot_crypter.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"

namespace kyt_sdk_impl {
namespace {

int32_t proc_hidden(const SpecialPackage& package, const EncryptedPkgHead& head,
                    std::span<uint8_t> data) {
  const AccountRecord& account = package.context.account;
  int32_t result = AntibotCrypter::decrypt(head, data);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "decrypt fail, ret=%d", result);
    return result;
  }
  result = package.proc_inner(data);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "proc client holmire msg fail, ret=%d", result);
  } else {
    SDK_LOG_PLAYER(kLogDebug, account, "proc client holmire msg succ, ret=%d", result);
  }
  return result;
}

}  // namespace

int32_t proc_holmire_encrypt_pkg(SpecialPackage& package) {
  EncryptedPkgHead head;
  std::span<const uint8_t> hidden;
  int32_t result = head.unpack(package.body);
  if (result == 0)
    result = take_bytes(package.body, head.pkg_len_, AntibotCrypter::kMostBytes, &hidden);
  if (result != 0) return package.refuse(result);

  // The packet is the game's, so a copy is deciphered. The thread keeps the memory for its next
  // packet. It is taken away meanwhile: another hidden package may lie in this one, and the
  // game may be called on the way and call in again.
  struct Spare {
    std::vector<uint8_t> bytes;
  };
  std::vector<uint8_t>& spare = QOL_LIB::thread_own<Spare>().bytes;
  std::vector<uint8_t> plain = std::exchange(spare, {});
  plain.assign(hidden.begin(), hidden.end());
  result = proc_hidden(package, head, plain);
  spare = std::move(plain);
  return result;
}

}  // namespace kyt_sdk_impl
