// Fetches one configuration file into cfg/. The file comes piece by piece into memory. Then its MD5
// is checked, and the file is stored, and also unpacked if its name ends in ".zip". If the file is
// current or too large, the first reply says so, and no more pieces are fetched.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "commlib/comm/server/config_client/config_link.h"

namespace cfgsvr {

inline constexpr size_t kLargestFile = 52428800;

struct Download {
  // get_config_file_ex() returns these numbers.
  enum Step { kDone = 0, kSend = -5, kReply = -6, kDigest = -7, kStore = -8, kUnpack = -9 };

  Step failed_at = kDone;
  int32_t code = 0;        // 0, kConfigFileFailed or the link's code
  uint32_t length = 0;     // 0 if the file was current, or is empty
  bool ran_short = false;  // room or memory ran out while an archive was unpacked: see unzip.h

  // What the client must remember of the file, so that it isn't fetched again in each pass: the
  // file is current, or too large, or an archive that is bad or has something in its way. Empty if
  // the next try may end better.
  std::optional<KnownFile> known = {};
};

Download download(ConfigLink& link, ServicesId own_service, const std::string& name);

// Downloads a file for a tool that is no server, from the slave that cfg/slave_ip names. If there
// is none, or it can't be reached, the master in cfg/master_ip names another, which is noted.
// Returns the file's length, 0 if the file was current, the Download::Step that failed, or
//   -1, -2  if cfg/master_ip is missing, or empty
//   -3      if the master can't be reached, or names no slave
//   -4      if the slave can't be reached
int32_t get_config_file_ex(ServicesId service, const std::string& name);
int32_t get_config_file_ex(const std::string& master_ip, ServicesId service,
                           const std::string& name);

}  // namespace cfgsvr
