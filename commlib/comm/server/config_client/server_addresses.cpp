#include "commlib/comm/server/config_client/server_addresses.h"

#include <algorithm>
#include <fstream>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/qollib/install/file_installer.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/text/text.h"

namespace cfgsvr {
namespace {

constexpr const char* kBuiltinAddresses[] = {KYT_CONFIG_SERVERS};
constexpr size_t kLongestLine = 126;
constexpr uint32_t kDomainSeconds = 300;

std::string trimmed(std::string text) { return QOL_LIB::trim(text.data()); }

}  // namespace

std::span<const char* const> builtin_addresses() { return kBuiltinAddresses; }

int32_t get_cfgsvr_iplist_from_file(const char* path, std::vector<std::string>* addresses) {
  QOL_File_Lock lock;
  if (!lock_for_reading(lock, path)) {
    CFGSVR_INFO(" %s file lock open error, %s", __func__, path);
    return -1;
  }
  std::ifstream file(path);
  if (!file) {
    CFGSVR_INFO(" %s file open error, %s", __func__, path);
    return -1;
  }
  for (std::string line; std::getline(file, line);) {
    line = trimmed(line);
    if (!line.empty() && !line.starts_with('#')) addresses->push_back(line);
  }
  return 0;
}

int32_t read_first_line(const char* path, std::string* line) {
  std::ifstream file(path);
  if (!file) return -1;
  if (!std::getline(file, *line)) return -2;
  *line = trimmed(line->substr(0, kLongestLine));
  return 0;
}

int32_t get_slave_cfgsvr_info_from_file(const char* path, ConfigServer* slave) {
  std::string line;
  int32_t result = read_first_line(path, &line);
  char ip[32];
  uint16_t port, type;
  uint32_t id;
  if (result == 0 && sscanf(line.c_str(), "%31s %hu %hu %u", ip, &port, &type, &id) != 4)
    result = -3;
  if (result != 0) {
    QOL_LOG(QOL_LIB::kLogInfo, "[TAG:][%s] %s slave cfgsvr info config file %s failed", __func__,
            result == -1 ? "open" : "read", path);
    return result;
  }
  *slave = {{type, id}, ip, port};
  return 0;
}

void write_slave_cfgsvr_info(const char* path, const ConfigServer& slave) {
  QOL_File_Lock lock;
  if (!lock_folder(lock)) return;  // without the note, the master is asked again the next time
  QOL_LIB::FileInstaller file(path);
  file.write(slave.ip + " " + std::to_string(slave.port) + " " +
             std::to_string(slave.service.services_type_) + " " +
             std::to_string(slave.service.services_id_) + "\n");
  file.install({});
}

std::string SlaveFinder::configured_address() const {
  return resolved_address_.empty() ? command_line().cfgsvr_address : resolved_address_;
}

int32_t SlaveFinder::parse_cfgsvr_ip_by_domain() {
  const char* domain = command_line().cfgsvr_domain.c_str();
  domain_.set_host(kDomainSeconds, domain);
  bool changed;
  if (const int32_t result = domain_.get_ip_text(&resolved_address_, &changed)) {
    CFGSVR_ERROR("[%s] fail to get ip from domain name: %s, ret: %d", __func__, domain, result);
    return result;
  }
  CFGSVR_INFO("[%s] succ to get ip:%s from domain name: %s", __func__, resolved_address_.c_str(),
              domain);
  return 0;
}

bool SlaveFinder::is_slave_configured() const {
  return command_line().has_domain || command_line().cfgsvr_is_slave;
}

ConfigServer SlaveFinder::set_slave_cfgsvr_info_if_domain() const {
  const ConfigServer slave = ConfigServer::configured_slave_at(configured_address());
  CFGSVR_INFO("%s succ, slave |%s|", __func__, slave.text().c_str());
  return slave;
}

ConfigServer SlaveFinder::turn_to_master(const std::string& ip) {
  master_ = ip;
  return ConfigServer::master_at(ip);
}

int32_t SlaveFinder::get_slave_cfgsvr_info(const InstanceKey& key, ConfigServer* slave) {
  if (const int32_t result = command_line().has_domain ? parse_cfgsvr_ip_by_domain() : 0)
    return result;
  if (is_slave_configured()) {
    *slave = set_slave_cfgsvr_info_if_domain();
    return 0;
  }

  const auto answers = [&](std::string ip) {
    return !ip.empty() && !QOL_OS::interrupted() && get_slave_cfgsvr_info(ip, key, slave) == 0;
  };
  if (answers(master_) || answers(backup_master_)) return 0;

  std::vector<std::string> listed;
  if (const int32_t result = get_cfgsvr_iplist_from_file(kAddressListFile, &listed)) {
    CFGSVR_ERROR(" %s when get_cfgsvr_iplist from file %s error, ret=%d", __func__,
                 kAddressListFile, result);
  } else {
    CFGSVR_INFO(" %s try with cfgsvr iplist in file %s ", __func__, kAddressListFile);
    if (std::ranges::any_of(listed, answers)) return 0;
  }
  CFGSVR_INFO(" %s try with cfgsvrsdk builtin iplist", __func__);
  if (std::ranges::any_of(builtin_addresses(), answers)) return 0;
  CFGSVR_ERROR(" %s failed, found no cfgsvr ip available", __func__);
  return comm::kNoSlave;
}

int32_t SlaveFinder::get_slave_cfgsvr_info(const std::string& master_ip, const InstanceKey& key,
                                           ConfigServer* slave) {
  CFGSVR_INFO(" %s from %s now ----", __func__, master_ip.c_str());
  ConfigLink link;
  if (const int32_t result = link.init_plov_ex(turn_to_master(master_ip))) {
    CFGSVR_ERROR("%s init plov with ip %s error, ret=%d", __func__, master_ip.c_str(), result);
    return comm::kMasterUnreachable;
  }
  return link.get_slave_cfgsvr_info(key, slave);
}

}  // namespace cfgsvr
