/*
 * Fills both directions of the GBK table in one pass over the two-byte range, by asking iconv
 * about one pair at a time.
 */
#include "derivuz/kyt_sdk/uic/engine/characters/gbk_table.h"

#include <iconv.h>

#include <atomic>
#include <mutex>

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

const GbkTable* GbkTable::get() {
  static constinit GbkTable table;
  static constinit std::atomic<bool> filled{false};
  static constinit std::mutex mutex;
  // The first test spares later callers the lock. The second one keeps a thread that waited for
  // the lock from filling the table again. The flag is set only after fill() has returned, so
  // nobody reads a half-filled table.
  if (!filled) {
    const std::lock_guard guard(mutex);
    if (!filled) filled = table.fill();
  }
  return filled ? &table : nullptr;
}

bool GbkTable::fill() {
  const iconv_t converter = iconv_open("UTF-16LE", "GBK");
  if (converter == reinterpret_cast<iconv_t>(-1)) {
    SDK_LOG_LIMITED(kLogFatal, "this system can't convert GBK");
    return false;
  }
  for (uint32_t pair = 0x8140; pair <= 0xFEFE; ++pair) {  // the lead byte first
    char from[] = {static_cast<char>(pair >> 8), static_cast<char>(pair)};
    unsigned char to[4];
    char* source = from;
    char* target = reinterpret_cast<char*>(to);
    size_t source_left = sizeof(from), target_left = sizeof(to);
    iconv(converter, nullptr, nullptr, nullptr, nullptr);  // forgets what the last pair left
    const size_t result = iconv(converter, &source, &source_left, &target, &target_left);
    // Keeps only pairs that become exactly one 16-bit unit. The others stay 0, which means "no
    // character".
    if (result != 0 || source_left != 0 || target_left != 2) continue;
    // The low byte comes first: D6 D0 gives 2D 4E, so the unit is 0x4E2D.
    const auto unit = static_cast<char16_t>(to[0] | to[1] << 8);
    units_[pair] = unit;
    bytes_[unit] = static_cast<uint16_t>(pair);
  }
  iconv_close(converter);
  return true;
}

}  // namespace kyt_sdk_impl
