// A game server that ends while its threads hand data to the module for pbc:
//
//   module_game BACKEND release|exit
//
// With "exit" it doesn't release the library. The module prints what happens to it, and the game
// prints "exit " when main() returns.
#include <kyt_sdk/kyt_sdk.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <string>
#include <thread>

int main(int count, char** arguments) {
  if (count != 3) return 2;
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {arguments[1], arguments[1], nullptr, nullptr};
  if (kyt_sdk_init_with_domain_interf(&info, &domains) != 0) return 3;
  const KytSdkPbcInterf* const pbc = kyt_sdk_get_pbc_interf(nullptr);
  if (!pbc) return 4;

  static std::atomic<int> calls{0};
  for (int i = 0; i < 4; ++i) {
    std::thread([pbc] {
      for (KytSdkPbcProtoData data = {};; ++calls) pbc->trans_proto_data(&data);
    }).detach();
  }
  while (calls < 100) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  if (std::string(arguments[2]) == "release") kyt_sdk_release_busi_interf();
  printf("exit ");
  return 0;
}
