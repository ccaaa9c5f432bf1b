// ServiceTable: the addresses of the services, which are stored in cfg/svcid.xml. It has no lock.
#pragma once

#include <cstdint>
#include <vector>

#include "commlib/comm/protocol/svcid_config.ksb.h"
#include "commlib/comm/server/config_client/config_link.h"

namespace cfgsvr {

class ServiceTable {
 public:
  // These load and save the file, and return the record's results. If the file can't be loaded, the
  // table stays as it is. The caller of save() must hold cfg.lock.
  int32_t load();
  int32_t save() const;

  // Adds a service, or changes its address. Returns whether the table has changed. It takes 20480
  // services.
  bool add_svcid_config_item(ServicesId service, const ServiceAddress& place);

  // Returns 0 or kServiceUnknown.
  int32_t get_ip_from_svcid_config(ServicesId service, ServiceAddress* found) const;

  void copy_to(svcid_config* record) const;

 private:
  std::vector<ServiceInfo> entries_;
};

}  // namespace cfgsvr
