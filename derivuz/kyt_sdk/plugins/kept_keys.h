// KeptKeys: the keys that a plugin has read from the key file (base/settings/key_file.h).
//
//   KeptKeys<PacketKeys>::read();  // PacketKeys() reads the file
//   const auto keys = KeptKeys<PacketKeys>::get([&](auto& keys) { return keys.has(id); });
//
// An operator may add the file or a key after the game has started. So if a key is missing when it
// is needed, the file is read again, but at most every five seconds. Any thread may call these
// functions.
#pragma once

#include <cstdint>
#include <memory>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/thread/snapshot.h"

namespace kyt_sdk_impl {

template <class Keys>
class KeptKeys {
 public:
  static void read() { live().replace(std::make_shared<const Reading>()); }

  // Returns the keys, never null. `suffice` returns whether they contain what the caller needs.
  // Throws when memory or descriptors are short (settings/shortage.h).
  template <class Suffice>
  static std::shared_ptr<const Keys> get(Suffice suffice) {
    if (auto keys = QOL_LIB::read_snapshot<live>(); keys && (suffice(*keys) || keys->is_recent()))
      return keys;
    read();
    return QOL_LIB::read_snapshot<live>();
  }

 private:
  struct Reading : Keys {
    bool is_recent() const { return QOL_OS::get_uptime().seconds() - second < 5; }

    const int32_t second = QOL_OS::get_uptime().seconds();
  };

  static QOL_LIB::Snapshot<Reading>& live() {
    // Never destroyed: threads of the game may ask for keys while the process ends.
    static auto* const keys = new QOL_LIB::Snapshot<Reading>;
    return *keys;
  }
};

}  // namespace kyt_sdk_impl
