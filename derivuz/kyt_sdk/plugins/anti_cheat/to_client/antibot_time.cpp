#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/antibot_time.h"

#include <cinttypes>

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/ksb/runtime/result.h"
#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {
namespace {

// Where in such a package the library's own time stands. The records are declared in
// protocol/antibot/. The second one is a client's answer to the first one, but the backend may send
// it, too.
struct TimedPackage {
  uint16_t command;
  size_t length;
  size_t time_at;
};
constexpr TimedPackage kTimedPackages[] = {
    {120, 22, 14},  // AntibotSCChannelDelayCheck::sdk_down_time_
    {121, 34, 22},  // AntibotCSChannelDelayCheck::sdk_up_time_
};

}  // namespace

int32_t proc_special_antibot_pkg(std::span<uint8_t> data, uint64_t now) {
  if (data.size() < sizeof(uint16_t)) {
    SDK_LOG_LIMITED(kLogError, "invalid anti data, len: %zu", data.size());
    return 0;
  }
  const auto command = ksb::load_big_endian<uint16_t>(data.data());
  for (const TimedPackage& package : kTimedPackages) {
    if (package.command != command) continue;
    if (data.size() < package.length) {
      SDK_LOG_LIMITED(kLogError, "unpack antibot pkg fail, ret=%d, cmd=%hu", ksb::kInputShort,
                      command);
      return ksb::kInputShort;
    }
    ksb::store_big_endian(data.data() + package.time_at, now);
    SDK_LOG(kLogDebug, "update special antibot cs pkg succ, cmd=%hu, time=%" PRIu64, command, now);
    return 0;
  }
  SDK_LOG(kLogTrace, "ignore antibot cmd: %hu", command);
  return 0;
}

}  // namespace kyt_sdk_impl
