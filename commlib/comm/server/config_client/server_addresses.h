// Where configuration servers are found: the command line, a file and the program itself have their
// addresses.
//
// A server that is asked at one of these addresses is called a master. It names another server, the
// slave, which answers all further questions of the service. With -y or -c, no master chooses the
// slave: it is always the server at the address of -y or -a.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "commlib/comm/host_ip_cache.h"
#include "commlib/comm/server/config_client/config_link.h"

namespace cfgsvr {

inline constexpr char kAddressListFile[] = "../../bin/cfgsvr_iplist.sh";

// The addresses that are tried last. CMake's KYT_CONFIG_SERVERS sets them.
std::span<const char* const> builtin_addresses();

// Appends the lines of the file, except for empty lines and comments (#). Returns 0, or -1 if there
// is no such file.
int32_t get_cfgsvr_iplist_from_file(const char* path, std::vector<std::string>* addresses);

// Reads the first line, of which 126 characters at most, and trims it. Returns 0, -1 if there is no
// such file, or -2 if the file is empty.
int32_t read_first_line(const char* path, std::string* line);

// Reads a slave from the line "ip port type id". Returns the same results, or -3 for any other
// line.
int32_t get_slave_cfgsvr_info_from_file(const char* path, ConfigServer* slave);
void write_slave_cfgsvr_info(const char* path, const ConfigServer& slave);

// SlaveFinder asks masters for a slave. It remembers the master that was asked last, and a backup.
// Only one thread may use it at a time.
class SlaveFinder {
 public:
  // The address of -a, or the one that parse_cfgsvr_ip_by_domain() has found last.
  std::string configured_address() const;

  // Resolves the domain of -y. Returns 0 or kHostUnknown.
  int32_t parse_cfgsvr_ip_by_domain();

  // Whether -y or -c makes the server at the configured address the slave.
  bool is_slave_configured() const;
  // Returns that slave.
  ConfigServer set_slave_cfgsvr_info_if_domain() const;

  // Returns the master at this address. From now on it is asked first.
  ConfigServer turn_to_master(const std::string& ip);
  // Makes the last master the backup, which is asked second.
  void keep_master_as_backup() { backup_master_ = master_; }

  // Asks the last master, the backup master, those of the list file and the built-in ones, until
  // one of them names a slave. Returns 0, kNoSlave, or kHostUnknown if the domain of -y can't be
  // resolved. If the slave is configured, nobody is asked.
  int32_t get_slave_cfgsvr_info(const InstanceKey& key, ConfigServer* slave);

  // Asks one master. Returns kMasterUnreachable if it can't be reached, or the result of the
  // question.
  int32_t get_slave_cfgsvr_info(const std::string& master_ip, const InstanceKey& key,
                                ConfigServer* slave);

 private:
  std::string master_;
  std::string backup_master_;
  std::string resolved_address_;
  HostIpCache domain_;
};

}  // namespace cfgsvr
