#include "derivuz/kyt_sdk/base/settings/configuration.h"

#include <new>
#include <utility>

#include "commlib/qollib/thread/snapshot.h"

namespace kyt_sdk_impl {
namespace {

using LiveConfig = QOL_LIB::Snapshot<Config>;

// Holds the defaults at first. It is never destroyed, since some threads still read settings when
// the process ends.
LiveConfig& live_config() {
  static LiveConfig* const live = [] {
    auto* const made = new LiveConfig;
    made->replace(default_config());
    return made;
  }();
  return *live;
}

ConfigItem config_from_db(uint32_t index) {
  const auto settings = config();
  const ConfigFromDB& files = settings->config_from_mysql_;
  return index < files.cnt_ ? files.config_list_[index] : ConfigItem{};
}

}  // namespace

std::shared_ptr<Config> default_config() {
  auto made = std::make_shared<Config>();
  made->construct();
  return made;
}

std::shared_ptr<const Config> config() { return QOL_LIB::read_snapshot<live_config>(); }

const Config* look_at_config() {
  try {
    return QOL_LIB::threads_reader<live_config>().look();
  } catch (const std::bad_alloc&) {
    return nullptr;
  }
}

void set_config(std::shared_ptr<const Config> next) { live_config().replace(std::move(next)); }

namespace KytSdkFramework {

std::string get_vocabulary_path(bool encrypted) {
  const auto settings = config();
  const UicConfig& uic = settings->uic_config_;
  return encrypted ? uic.vocabulary_enc_path_ : uic.vocabulary_path_;
}

int8_t get_connect_cnt(uint32_t proxy_type) {
  const ConnectConfig connections = get_connect_config();
  switch (proxy_type) {
    case 20039:
      return connections.data_proxy_link_cnt_;
    case 20040:
      return connections.busi_proxy_link_cnt_;
    default:
      return 1;
  }
}

std::string get_config_from_db_name(uint32_t index) { return config_from_db(index).name_; }
uint8_t get_config_from_db_type(uint32_t index) { return config_from_db(index).type_; }
MysqlConfig get_config_from_db_mysql_config(uint32_t index) {
  return config_from_db(index).db_config_;
}
std::string get_config_from_db_db_name(uint32_t index) {
  return config_from_db(index).db_config_.db_name_;
}
std::string get_config_from_db_table_name(uint32_t index) {
  return config_from_db(index).db_config_.table_name_;
}

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
