// Brings the configuration folder up to what a reply of the backend lists.
//
// Each file is downloaded, checked against its id and installed; the one before stays as .NAME.
// What fails leaves the old file, and its old id for the next query; the other files go on. But
// those of a server that has let one time out wait for the next call, which begins with them.
//
// A ".zip" is also unpacked (file_installer.h). A bad one is, too, as far as it is good: once, as
// another try would end the same.
//
// Of the processes that share the folder, one downloads a file, and the others wait for the outcome
// (shared_download.h): if it fails, one of them tries, and for the others the server counts as
// slow. Whoever replaces a file that others know makes them reload (known_files.h).
#pragma once

#include <functional>

#include "derivuz/kyt_sdk/framework/update/known_files.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"

namespace kyt_sdk_impl {

// Calls `announce` after each file that has changed something.
void do_update_cfg_file(const ConfigQueryRsp& response, KnownFiles* known,
                        const std::function<void()>& announce);

}  // namespace kyt_sdk_impl
