// The folder cfg/ below the working folder, where the files of the configuration servers are kept.
//
// Several processes may share it. Whoever writes there holds cfg.lock, and a new version takes the
// place of the old one whole. Names come from the network: one that could lead out of the folder
// is refused with kConfigFileFailed, as everything here fails with that.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "commlib/qollib/hash/md5.h"
#include "commlib/qollib/install/known_file.h"
#include "commlib/qollib/install/unzip.h"
#include "commlib/qollib/thread/locks/file_lock.h"

namespace cfgsvr {

inline constexpr char kDeploymentFile[] = "cfg/cfgsdk_config.xml";
inline constexpr char kServiceTableFile[] = "cfg/svcid.xml";

using Digest = std::array<uint8_t, QOL_LIB::kMd5Bytes>;
using KnownFile = QOL_LIB::KnownFile<Digest>;

// Not empty or absolute, without "..", backslashes and control characters, and no folder's.
bool is_safe_name(std::string_view name);

// All zeros for a file that can't be read.
Digest caculate_config_md5(const std::string& name);
Digest caculate_config_md5_with_lock(const std::string& name);

// The file as it lies there now.
KnownFile look_at(const std::string& name);

// What to ask the servers with: zeros, so that they list the file, if it is missing or another
// process has replaced it. kDeploymentFile and kServiceTableFile need only be there, as every
// server writes into them.
Digest digest_now(const std::string& name, const KnownFile& file);

// A file with the same content is left alone; another one stays under its name with a dot in front.
int32_t write_local_file_with_lock(const std::string& name, std::string_view content);

// For who holds the lock and wants no backup.
int32_t write_local_file_no_lock(const std::string& name, std::string_view content);

// Unpacks an archive of the folder into it. log/uncompress.txt tells the outcome.
int32_t uncompress_file(const std::string& name);

// Unpacks an archive and then writes it into the folder. An archive that may do better at another
// try is not written (see unzip.h). `unpacked` stays as it is if the archive was there already.
int32_t write_and_uncompress_file(const std::string& name, std::string_view content,
                                  std::optional<QOL_LIB::Unzipped>* unpacked);

// Removes what processes that were killed while they wrote have left, once it is an hour old.
void remove_leftovers();

// Both wait for ten seconds at most. False with errno.
bool lock_folder(QOL_File_Lock& lock);

// The file itself: other programs may write it in place, and lock it meanwhile.
bool lock_for_reading(QOL_File_Lock& lock, std::string_view path);

}  // namespace cfgsvr
