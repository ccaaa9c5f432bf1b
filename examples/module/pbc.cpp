// A module for pbc, to be copied: the game's data goes to a service of the backend, and the lines
// of its log become bills. light_feature.cpp shows how a module is put in place. The name_ of this
// one is "pbc", and it needs no configuration file.
#include <kyt_sdk/module.h>

#include <string>

namespace {

// As agreed with the backend.
constexpr uint32_t kDataCommand = 7000002;
constexpr uint16_t kService = 7000;
constexpr uint16_t kDataProxy = 20039;

class Pbc : public kytsdk_so::KytsdkSoInf {
 public:
  int32_t init(const char*, kytsdk_so::KytsdkFactoryInf* sdk) override {
    sdk_ = sdk;
    return 0;
  }

  int32_t on_client_msg(void* message) override {
    const auto& pbc = *static_cast<const kytsdk_so::PbcPluginMsg*>(message);
    return pbc.msg_type == pbc.kProtoData
               ? send(static_cast<const KytSdkPbcProtoData*>(pbc.record))
               : bill(static_cast<const KytSdkPbcPlaintextLog*>(pbc.record));
  }

  int32_t fini() override { return 0; }

 private:
  int32_t send(const KytSdkPbcProtoData* head) {
    if (head->data_len > UINT16_MAX) return 1;
    return sdk_->get_data()->send_data_to_svr(
        &head->account, kDataCommand, static_cast<uint16_t>(head->data_len),
        reinterpret_cast<const uint8_t*>(head + 1), kService, kDataProxy);
  }

  int32_t bill(const KytSdkPbcPlaintextLog* head) {
    const std::string line(reinterpret_cast<const char*>(head + 1), head->data_len);
    sdk_->get_bill()->write_bill(&head->account, static_cast<int32_t>(head->log_type), "pbc log",
                                 {static_cast<int32_t>(head->version)}, {line});
    return 0;
  }

  kytsdk_so::KytsdkFactoryInf* sdk_ = nullptr;
};

}  // namespace

kytsdk_so::KytsdkSoInf* init_so() {
  static Pbc module;
  return &module;
}
