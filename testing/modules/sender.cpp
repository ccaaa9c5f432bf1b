// A module that sends kWord to the backend again and again, on a thread of its own, from its init
// to its fini. There it sends kLastWord.
#include <kyt_sdk/module.h>

#include <atomic>
#include <chrono>
#include <thread>

namespace {

constexpr uint32_t kWord = 9100001;
constexpr uint32_t kLastWord = 9100002;
constexpr uint16_t kService = 5500;
constexpr uint16_t kDataProxy = 20039;

class Sender : public kytsdk_so::KytsdkSoInf {
 public:
  int32_t init(const char*, kytsdk_so::KytsdkFactoryInf* sdk) override {
    sdk_ = sdk;
    thread_ = std::thread([this] {
      while (!over_) {
        send(kWord);
        std::this_thread::sleep_for(std::chrono::microseconds(100));
      }
    });
    return 0;
  }

  int32_t on_client_msg(void*) override { return 0; }

  int32_t fini() override {
    over_ = true;
    thread_.join();
    return send(kLastWord);
  }

 private:
  int32_t send(uint32_t command) {
    const KytSdkAccount player = {"Ann", 6, 1, 1, 1, 1, 1, {}};
    const uint8_t word[] = "word";
    return sdk_->get_data()->send_data_to_svr(&player, command, sizeof(word), word, kService,
                                              kDataProxy);
  }

  kytsdk_so::KytsdkFactoryInf* sdk_ = nullptr;
  std::thread thread_;
  std::atomic<bool> over_{false};
};

}  // namespace

kytsdk_so::KytsdkSoInf* init_so() {
  static Sender sender;
  return &sender;
}
