// What must be in place before the text check starts.
#pragma once

#include <cstdint>
#include <string>

namespace kyt_sdk_impl {

enum { kConfigFolderUnusable = 50431411 };

// 0, or why texts can't be checked: kConfigFolderUnusable, kBackendUnreachable (until a
// connection comes up) or kThreadNotStarted. The configuration can switch the checks off. A missing
// vocabulary is no hindrance, one that can't be read is.
//
// Where the configuration lists databases, they are tried in the backend's place: that can take
// seconds.
int32_t check_readiness(const std::string& vocabulary);

}  // namespace kyt_sdk_impl
