// A game server without players, for idle_server_bench.cpp. It prints how much of a core it uses,
// in percent, and how much memory, in megabytes.
//
//   idle_server BACKEND    starts the library
//   idle_server            doesn't: a thread only wakes up as often as the library's loop
#include <kyt_sdk/kyt_sdk.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <thread>

namespace {

using namespace std::chrono_literals;

bool start_library(const char* backend) {
  const KytSdkInitInfo game = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {backend, backend, nullptr, nullptr};
  return kyt_sdk_init_with_domain_interf(&game, &domains) == 0;
}

void wake_up_as_often() {
  std::thread([] {
    for (;;) std::this_thread::sleep_for(5ms);  // the default of framework_proc_interval_
  }).detach();
}

double core_percent() {
  constexpr std::chrono::seconds kTime(5);
  const clock_t before = clock();  // processor time
  std::this_thread::sleep_for(kTime);
  return 100.0 * static_cast<double>(clock() - before) / CLOCKS_PER_SEC / kTime.count();
}

double megabytes() {
  size_t all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / 1e6;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    wake_up_as_often();
  } else if (!start_library(arguments[1])) {
    return 1;
  }
  std::this_thread::sleep_for(1s);  // so that the work of the start isn't measured
  const double percent = core_percent();
  printf("%f %f\n", percent, megabytes());
  return kyt_sdk_release_busi_interf();
}
