// KeptKeys: what a plugin has made of the key file (base/settings/key_file.h).
//
//   KeptKeys<PacketKeys>::read();  // PacketKeys() reads the file
//   const auto keys = KeptKeys<PacketKeys>::get([&](auto& keys) { return keys.has(id); });
//
// The file may come after the game has started. So a key that is missed is looked for again, every
// five seconds at most. Any thread may call.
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

  // Never null. `suffice` tells whether the keys have what the caller needs.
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
    static auto* const keys = new QOL_LIB::Snapshot<Reading>;  // threads of the game may always ask
    return *keys;
  }
};

}  // namespace kyt_sdk_impl
