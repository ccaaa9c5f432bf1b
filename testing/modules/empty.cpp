// A module that does nothing. With it, the benchmarks measure what a call costs before and after
// the module.
#include <kyt_sdk/module.h>

kytsdk_so::KytsdkSoInf* init_so() {
  static struct : kytsdk_so::KytsdkSoInf {
    int32_t init(const char*, kytsdk_so::KytsdkFactoryInf*) override { return 0; }
    int32_t on_client_msg(void*) override { return 0; }
    int32_t fini() override { return 0; }
  } module;
  return &module;
}
