// Where configuration servers are found: in the command line, in files, in the program itself.
//
// A master is any of them that is reached at such an address. It names the slave, which looks
// after the service from day to day.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "commlib/comm/host_ip_cache.h"
#include "commlib/comm/server/config_client/config_link.h"

namespace cfgsvr {

inline constexpr char kAddressListFile[] = "../../bin/cfgsvr_iplist.sh";

// The last resort. A build sets them with KYT_CONFIG_SERVERS.
std::span<const char* const> builtin_addresses();

// Appends the lines that are neither empty nor a comment (#). 0, or -1 without such a file.
int32_t get_cfgsvr_iplist_from_file(const char* path, std::vector<std::string>* addresses);

// Trimmed, and 126 characters at most. 0, -1 without such a file, -2 for an empty one.
int32_t read_first_line(const char* path, std::string* line);

// The line "ip port type id". As above, and -3 for another line.
int32_t get_slave_cfgsvr_info_from_file(const char* path, ConfigServer* slave);
void write_slave_cfgsvr_info(const char* path, const ConfigServer& slave);

// SlaveFinder remembers the masters that a service has dealt with. For one thread at a time.
class SlaveFinder {
 public:
  // That of -a, or what the domain of -y resolved to last.
  std::string configured_address() const;
  int32_t parse_cfgsvr_ip_by_domain();

  // With -y or -c that server is the slave itself.
  bool is_slave_configured() const;
  ConfigServer set_slave_cfgsvr_info_if_domain() const;

  // The master to ask now, and first from now on.
  ConfigServer turn_to_master(const std::string& ip);
  void keep_master_as_backup() { backup_master_ = master_; }

  // Asks the last master, the backup, those of the list file and the built-in ones, until one
  // answers. 0, kNoSlave, or kHostUnknown for a domain without an address.
  int32_t get_slave_cfgsvr_info(const InstanceKey& key, ConfigServer* slave);

  // Asks one. kMasterUnreachable when it can't be reached.
  int32_t get_slave_cfgsvr_info(const std::string& master_ip, const InstanceKey& key,
                                ConfigServer* slave);

 private:
  std::string master_;
  std::string backup_master_;
  std::string resolved_address_;
  HostIpCache domain_;
};

}  // namespace cfgsvr
