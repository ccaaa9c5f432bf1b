#include "commlib/comm/server/config_client/service_table.h"

#include <algorithm>
#include <memory>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/qollib/text/bounded_copy.h"

namespace cfgsvr {
namespace {

ServicesId service_of(const ServiceInfo& entry) { return {entry.svr_type_, entry.svr_id_}; }

}  // namespace

int32_t ServiceTable::load() {
  const auto record = std::make_unique<svcid_config>();
  if (const int32_t result = record->load_from_file(kServiceTableFile)) return result;
  entries_.assign(record->service_info_, record->service_info_ + record->service_num_);
  return 0;
}

int32_t ServiceTable::save() const {
  const auto record = std::make_unique_for_overwrite<svcid_config>();
  copy_to(record.get());
  return record->save_to_file(kServiceTableFile);
}

void ServiceTable::copy_to(svcid_config* record) const {
  record->service_num_ = static_cast<uint32_t>(entries_.size());
  std::ranges::copy(entries_, record->service_info_);
}

bool ServiceTable::add_svcid_config_item(ServicesId service, const ServiceAddress& place) {
  const std::string ip = place.address.ip_text();
  const uint16_t port = place.address.port();
  CFGSVR_DEBUG("%s %s|%u|%u, %u|%u", __func__, ip.c_str(), port, place.idc, service.services_type_,
               service.services_id_);
  auto entry = std::ranges::find(entries_, service, service_of);
  if (entry == entries_.end()) {
    if (entries_.size() == MAX_SVCID_NUM) {
      QOL_LOG(QOL_LIB::kLogError, "[TAG:][%s] too many svcid items", __func__);
      return false;
    }
    entry = entries_.insert(entry, ServiceInfo{});
    entry->svr_type_ = service.services_type_;
    entry->svr_id_ = service.services_id_;
  } else if (entry->svr_ip_ == ip && entry->svr_port_ == port && entry->svr_idc_ == place.idc) {
    return false;
  }
  QOL_LIB::bounded_strcpy(entry->svr_ip_, ip.c_str());
  entry->svr_port_ = port;
  entry->svr_idc_ = place.idc;
  return true;
}

int32_t ServiceTable::get_ip_from_svcid_config(ServicesId service, ServiceAddress* found) const {
  const auto entry = std::ranges::find(entries_, service, service_of);
  if (entry == entries_.end()) {
    CFGSVR_ERROR("%s not found ip_info, %u|%u", __func__, service.services_type_,
                 service.services_id_);
    return comm::kServiceUnknown;
  }
  *found = {{entry->svr_ip_, entry->svr_port_}, entry->svr_idc_};
  CFGSVR_INFO("%s %u|%u|%s|%u", __func__, entry->svr_type_, entry->svr_id_, entry->svr_ip_,
              entry->svr_port_);
  return 0;
}

}  // namespace cfgsvr
