// Fetches one configuration file into cfg/: piece by piece into memory, then checked by its MD5,
// stored, and unpacked if its name ends in ".zip". A file that is current costs one question, and
// so does one that is too large.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "commlib/comm/server/config_client/config_link.h"

namespace cfgsvr {

inline constexpr size_t kLargestFile = 52428800;

struct Download {
  // The numbers are the results of get_config_file_ex().
  enum Step { kDone = 0, kSend = -5, kReply = -6, kDigest = -7, kStore = -8, kUnpack = -9 };

  Step failed_at = kDone;
  int32_t code = 0;        // the link's, or kConfigFileFailed
  uint32_t length = 0;     // 0: the file was current, or is empty
  bool ran_short = false;  // while an archive was unpacked: see unzip.h

  // The file as it is now. Nothing if another try may mend the failure: then it comes again. A bad
  // archive lies there, and what is too large is known by the digest that the servers have.
  std::optional<KnownFile> known = {};
};

Download download(ConfigLink& link, ServicesId own_service, const std::string& name);

// The same for a tool that is no server: it asks the master that cfg/master_ip names, and notes
// the slave in cfg/slave_ip. Gives the file's length, 0 when it was current, a Download::Step, or
//   -1, -2  cfg/master_ip is missing, or empty
//   -3, -4  the master names no slave, or that can't be reached
int32_t get_config_file_ex(ServicesId service, const std::string& name);
int32_t get_config_file_ex(const std::string& master_ip, ServicesId service,
                           const std::string& name);

}  // namespace cfgsvr
