// A module for the light feature, to be copied: each player gets what stands in the module's
// configuration file. kyt_sdk/module.h is the manual.
//
// Put light_feature.so and feature.bin into C:\TEMP\kytsdk_cfg, and write this into
// kyt_sdk_conf.xml there:
//
//   <Config><so_config_><so_list_>
//     <is_use_>1</is_use_> <name_>light_feature</name_>
//     <so_file_name_>light_feature.so</so_file_name_> <cfg_file_name_>feature.bin</cfg_file_name_>
//   </so_list_></so_config_></Config>
#include <kyt_sdk/module.h>

#include <cstring>
#include <fstream>
#include <iterator>
#include <string>

namespace {

constexpr char kName[] = "example";
constexpr uint32_t kFeaturesGiven = 7000001;  // a counter's id, as agreed with the backend

uint32_t crc32_of(const std::string& data) {
  uint32_t crc = ~0u;
  for (const unsigned char byte : data) {
    crc ^= byte;
    for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
  }
  return ~crc;
}

class LightFeature : public kytsdk_so::KytsdkSoInf {
 public:
  int32_t init(const char* config_path, kytsdk_so::KytsdkFactoryInf* sdk) override {
    sdk_ = sdk;
    return update_conf(config_path);
  }

  // The library sends no message during this call, so the data needs no lock.
  int32_t update_conf(const char* config_path) override {
    std::ifstream file(config_path, std::ios::binary);
    if (!file) {
      sdk_->get_log()->log_error("example: can't read %s", config_path);
      return 1;
    }
    data_.assign(std::istreambuf_iterator<char>(file), {});
    crc_ = crc32_of(data_);
    sdk_->get_log()->log_info("example: the feature has %zu bytes", data_.size());
    return 0;
  }

  int32_t on_client_msg(void* message) override {
    const auto& request = *static_cast<const kytsdk_so::LightFeaturePluginMsg*>(message);
    LightFeatureBuf& feature = *request.feature_buf;
    if (!feature.feature_name || feature.name_len < sizeof(kName)) return 1;
    if (!feature.feature_data || feature.data_len < data_.size()) return 1;

    memcpy(feature.feature_name, kName, sizeof(kName));
    memcpy(feature.feature_data, data_.data(), data_.size());
    feature.name_len = sizeof(kName) - 1;
    feature.data_len = static_cast<uint32_t>(data_.size());
    feature.data_crc = crc_;
    const KytSdkAccount& player = request.user_info->account;
    sdk_->get_monitor()->add_stat_one(kFeaturesGiven, player.game_id_, player.plat_id_);
    return 0;
  }

  int32_t fini() override { return 0; }

 private:
  kytsdk_so::KytsdkFactoryInf* sdk_ = nullptr;
  std::string data_;
  uint32_t crc_ = 0;
};

}  // namespace

kytsdk_so::KytsdkSoInf* init_so() {
  static LightFeature module;
  return &module;
}
