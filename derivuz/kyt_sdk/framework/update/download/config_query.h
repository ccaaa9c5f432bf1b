// Asks the backend's configuration service which files this process should have.
#pragma once

#include "derivuz/kyt_sdk/framework/update/known_files.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"

namespace kyt_sdk_impl {

// Asks once, over a connection of its own. Takes twelve seconds at most. Returns true if the
// backend lists files in its reply.
bool check_if_need_update_cfg(const KnownFiles& known, ConfigQueryRsp* response);

}  // namespace kyt_sdk_impl
