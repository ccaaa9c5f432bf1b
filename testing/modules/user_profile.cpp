// A module for user profiles. The category that it returns is the number of the scene, plus one if
// the text is "cheater".
#include <kyt_sdk/module.h>

#include <string>

kytsdk_so::KytsdkSoInf* init_so() {
  static struct : kytsdk_so::KytsdkSoInf {
    int32_t init(const char*, kytsdk_so::KytsdkFactoryInf*) override { return 0; }
    int32_t on_client_msg(void* message) override {
      const auto& request = *static_cast<const kytsdk_so::UidcCheckCategoryReq*>(message);
      const bool cheats = std::string(request.data, request.data_len) == "cheater";
      return static_cast<int32_t>(request.scene_id) + cheats;
    }
    int32_t fini() override { return 0; }
  } module;
  return &module;
}
