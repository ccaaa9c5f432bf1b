// Downloads the files that the backend lists in a reply, and installs them in the configuration
// folder.
//
// Each file is checked against its id. The version before stays as .NAME. If a file fails, its old
// version stays in force, and the next query names that version. The other files are still updated,
// with one exception: if a server lets a download time out, its other files wait for the next call,
// which begins with them.
//
// An archive (NAME.zip) is also unpacked. If some entries can't be installed, for example because
// the disk is full, the old archive is removed all the same, and a later call fetches the new one
// again. If the archive itself is damaged, its good entries are installed, and it isn't fetched
// again, since another try would end the same.
//
// If several processes share the folder, one of them downloads a file, and the others wait for the
// outcome (shared_download.h). If the download fails, one of the others tries again, and the rest
// treat the server as slow. All of them reload the new file (known_files.h).
#pragma once

#include <functional>

#include "derivuz/kyt_sdk/framework/update/known_files.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"

namespace kyt_sdk_impl {

// Calls `announce` each time that something has changed which the proc loop must reload.
void do_update_cfg_file(const ConfigQueryRsp& response, KnownFiles* known,
                        const std::function<void()>& announce);

}  // namespace kyt_sdk_impl
