// What the entry points for Java and for Go share. They use the tables that C games get, and keep
// them for their game, which can't hold one.
//
//   constinit KeptTable<KytSdkAntiInterf> anti{"anti interf", "anti interface"};
//
//   return anti.keep(kyt_sdk_anti_init(&callbacks));   // the game's init
//
//   const KytSdkAntiInterf* const table = anti.get();  // its other calls
//   if (!table) return kHostCallFailed;
#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <cstring>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

// A feature did not start, was never started, or the game's arguments can't be read.
inline constexpr int32_t kHostCallFailed = 2;

template <class Table>
class KeptTable {
 public:
  // The log has both names: "NAME is null, never init it ?" and "fail to init INTERFACE".
  constexpr KeptTable(const char* name, const char* interface)
      : name_(name), interface_(interface) {}

  // Takes what a getter has returned: 0, or kHostCallFailed for null.
  int32_t keep(const Table* table, const char* function = calling_function()) {
    if (!table) {
      SDK_LOG_AS(kLogError, function, "fail to init %s", interface_);
      return kHostCallFailed;
    }
    table_ = table;
    return 0;
  }

  // Null until one was kept.
  const Table* get(const char* function = calling_function()) const {
    const Table* const table = table_;
    if (!table) SDK_LOG_AS_LIMITED(kLogError, function, "%s is null, never init it ?", name_);
    return table;
  }

 private:
  const char* const name_;
  const char* const interface_;
  std::atomic<const Table*> table_{nullptr};
};

// Null is no bytes. False when they don't fit: the call then answers kInvalidCall.
inline bool fill_extension(const void* bytes, size_t length, KytSdkUserExtData* extension) {
  if (!bytes) length = 0;
  if (length > sizeof(extension->data)) {
    SDK_LOG_LIMITED(kLogError, "user ext data is too long, len: %zu", length);
    return false;
  }
  if (length > 0) memcpy(extension->data, bytes, length);
  extension->length = static_cast<uint32_t>(length);
  return true;
}

// The length for a member of 16 bits. What is too long must stay so: the tables then cut or refuse
// it.
inline uint16_t short_length(size_t length) {
  return static_cast<uint16_t>(std::min<size_t>(length, UINT16_MAX));
}

}  // namespace kyt_sdk_impl
