// A package that contains several others, one after another.
#include <array>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"

namespace kyt_sdk_impl {
namespace {

// The limits of MergedPkgs in client_packages.ksb.
constexpr size_t kMostMerged = 64;
constexpr size_t kMostBytes = 5120;  // in each package

struct Merged {
  uint8_t count = 0;
  std::array<std::span<const uint8_t>, kMostMerged> packages;
  uint32_t merge_time = 0;
  uint32_t send_time = 0;
};

int32_t read(KsbReadBuf& body, Merged& merged) {
  int32_t result = body.read_uint8(&merged.count);
  if (result == 0 && merged.count > merged.packages.size()) result = ksb::kCountTooLarge;
  for (int i = 0; result == 0 && i < merged.count; ++i) {
    uint32_t length = 0;
    result = body.read_uint32(&length);
    if (result == 0) result = take_bytes(body, length, kMostBytes, &merged.packages[i]);
  }
  if (result == 0) result = body.read_uint32(&merged.merge_time);
  if (result == 0) result = body.read_uint32(&merged.send_time);
  return result;
}

}  // namespace

int32_t proc_holmire_merge_pkg(SpecialPackage& package) {
  // All packages are read before the first one is sent. So if this one was cut short, none is sent.
  Merged merged;
  int32_t result = read(package.body, merged);
  if (result != 0) return package.refuse(result);
  SDK_LOG_PLAYER(kLogDebug, package.context.account,
                 "proc_cs_pkg_merger_common, merge_pkg_num_=%d, merge_time=%u, send_time=%u",
                 merged.count, merged.merge_time, merged.send_time);
  for (int i = 0; i < merged.count; ++i) {
    result = package.proc_inner(merged.packages[i]);
    if (result != 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, package.context.account, "proc merge pkg fail, index=%u",
                             i);
      return result;
    }
    SDK_LOG_PLAYER(kLogDebug, package.context.account, "proc merge pkg succ, index=%u", i);
  }
  return 0;
}

}  // namespace kyt_sdk_impl
