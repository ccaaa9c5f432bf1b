// What the entry points for Java and for Go share. They call the same tables of functions that C
// games get. A game in Java or Go can't keep a pointer to a table, so a KeptTable does that for it.
//
//   constinit KeptTable<KytSdkAntiInterf> anti{"anti interf", "anti interface"};
//
//   return anti.keep(kyt_sdk_anti_init(&callbacks));   // the game's init
//
//   const KytSdkAntiInterf* const table = anti.get();  // its other calls
//   if (!table) return kHostCallFailed;
#pragma once

#include <atomic>
#include <cstdint>
#include <cstring>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "include/kyt_sdk/anti_cheat.h"

namespace kyt_sdk_impl {

// What a game in Java or Go gets if the feature did not start or was never started, or if the
// game's arguments can't be read.
inline constexpr int32_t kHostCallFailed = 2;

template <class Table>
class KeptTable {
 public:
  // Both names are for the log: "NAME is null, never init it ?" and "fail to init INTERFACE".
  constexpr KeptTable(const char* name, const char* interface)
      : name_(name), interface_(interface) {}

  // Keeps the table that a getter has returned. Returns 0, or kHostCallFailed if it is null.
  int32_t keep(const Table* table, const char* function = calling_function()) {
    if (!table) {
      SDK_LOG_AS(kLogError, function, "fail to init %s", interface_);
      return kHostCallFailed;
    }
    table_ = table;
    return 0;
  }

  // Returns null, and logs an error, if no table was kept before.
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

// Copies the game's bytes into the record. If `bytes` is null, the extension is empty. Returns
// false if there are too many bytes: the game's call then has to return kInvalidCall.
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

}  // namespace kyt_sdk_impl
