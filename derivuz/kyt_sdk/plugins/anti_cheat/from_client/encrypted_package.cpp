// A package that contains another one, enciphered.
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

  // The packet belongs to the game, so only a copy of it may be deciphered. The thread keeps the
  // copy's memory for its next packet. While this package is read, `spare` is empty: if there is
  // another enciphered package inside, that one gets memory of its own.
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
