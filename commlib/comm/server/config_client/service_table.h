// ServiceTable: where the known services listen, as cfg/svcid.xml holds it. A plain value.
#pragma once

#include <cstdint>
#include <vector>

#include "commlib/comm/protocol/svcid_config.ksb.h"
#include "commlib/comm/server/config_client/config_link.h"

namespace cfgsvr {

class ServiceTable {
 public:
  // The record's results. A file that fails to load changes nothing; who saves holds cfg.lock.
  int32_t load();
  int32_t save() const;

  // Whether the table has changed. It holds 20480 services.
  bool add_svcid_config_item(ServicesId service, const ServiceAddress& place);

  // 0 or kServiceUnknown.
  int32_t get_ip_from_svcid_config(ServicesId service, ServiceAddress* found) const;

  void copy_to(svcid_config* record) const;

 private:
  std::vector<ServiceInfo> entries_;
};

}  // namespace cfgsvr
