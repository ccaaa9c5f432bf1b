// What must be in place before the text check starts.
#pragma once

#include <cstdint>
#include <string>

namespace kyt_sdk_impl {

enum { kConfigFolderUnusable = 50431411 };

// Returns 0, or why texts can't be checked: kConfigFolderUnusable, kBackendUnreachable or
// kThreadNotStarted. The configuration can switch the checks off. The vocabulary may be missing,
// but if it is there, the library must be allowed to read and write it.
//
// If the configuration lists databases, kBackendUnreachable doesn't mean the backend, but a
// database that has the vocabulary: this connects to each of those, which can take seconds.
int32_t check_readiness(const std::string& vocabulary);

}  // namespace kyt_sdk_impl
