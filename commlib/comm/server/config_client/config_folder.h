// The folder cfg/ below the working folder, where the files of the configuration servers are kept.
//
// Several processes may share the folder. A process that writes there holds cfg.lock, and replaces
// a file as a whole. Names of files come from the network, so a name that could lead out of the
// folder is refused. All functions that return a number return 0 or kConfigFileFailed.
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

// Tells whether a name stands for a file in the folder. It must not be empty or absolute, end with
// '/', or have a "..", a backslash or a control character.
bool is_safe_name(std::string_view name);

// These return the MD5 of a file, or zeros if it can't be read. The second function waits while
// another program has locked the file.
Digest caculate_config_md5(const std::string& name);
Digest caculate_config_md5_with_lock(const std::string& name);

// Returns the file's version and its MD5, as they are now.
KnownFile look_at(const std::string& name);

// Returns the digest with which the client asks the slave whether `file` has changed. If the file
// is missing, or another process has replaced it, the digest is all zeros, and the slave says yes.
// kDeploymentFile and kServiceTableFile may be replaced, as every server writes into them.
Digest digest_now(const std::string& name, const KnownFile& file);

// Writes a file, and keeps the old version under its name with a dot in front. A file that has this
// content already is left alone.
int32_t write_local_file_with_lock(const std::string& name, std::string_view content);

// Writes a file without keeping the old version. The caller must hold the folder's lock.
int32_t write_local_file_no_lock(const std::string& name, std::string_view content);

// Unpacks an archive that lies in the folder. log/uncompress.txt tells the outcome.
int32_t uncompress_file(const std::string& name);

// Unpacks an archive and then writes it into the folder. The archive isn't written if another try
// may unpack more of it (see unzip.h). `unpacked` stays as it is if the archive was there already.
int32_t write_and_uncompress_file(const std::string& name, std::string_view content,
                                  std::optional<QOL_LIB::Unzipped>* unpacked);

// Removes unfinished files that are older than an hour. Processes that were killed have left them.
void remove_leftovers();

// Locks the folder for writing. Waits for ten seconds at most. Returns false, with errno, if it
// fails.
bool lock_folder(QOL_File_Lock& lock);

// Locks one file for reading, in the same way. Other programs may write a file in place, and hold
// its lock meanwhile.
bool lock_for_reading(QOL_File_Lock& lock, std::string_view path);

}  // namespace cfgsvr
