// A module with a thread, and with static objects that are made at three different times: when it
// is loaded, in its init and at the first message. It prints "fini", and a word at the end of each
// object. A message that comes after one of these words ends the process.
#include <kyt_sdk/module.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>

namespace {

std::atomic<bool> over{false};

struct Static {
  const char* name;
  ~Static() {
    over = true;
    printf("~%s ", name);
  }
};

const Static at_load = {"load"};

class Module : public kytsdk_so::KytsdkSoInf {
 public:
  int32_t init(const char*, kytsdk_so::KytsdkFactoryInf*) override {
    static const Static at_init = {"init"};
    thread_ = std::thread([] {
      while (!over) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    });
    return 0;
  }

  int32_t on_client_msg(void*) override {
    static const Static at_first_message = {"message"};
    if (over) abort();
    return 0;
  }

  int32_t fini() override {
    over = true;
    thread_.join();
    printf("fini ");
    return 0;
  }

 private:
  std::thread thread_;
};

}  // namespace

kytsdk_so::KytsdkSoInf* init_so() {
  static Module module;
  return &module;
}
