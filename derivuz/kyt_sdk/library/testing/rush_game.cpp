// A chat server on the day of its launch, whose backend is silent:
//
//   rush_game BACKEND burst     eight threads write as fast as they can
//   rush_game BACKEND release   the callback for the first of fifty verdicts releases the library
//
// The settings must let a line wait for the backend for no longer than 50 milliseconds.
//
// The output says how many lines were taken, and how many verdicts came.
#include <kyt_sdk/kyt_sdk.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <string_view>
#include <thread>
#include <vector>

namespace {

std::atomic<int> taken, verdicts;
bool releases = false;

int32_t take_verdict(const KytSdkUicTextJudgeResultInfo*) {
  ++verdicts;
  return releases ? kyt_sdk_release_busi_interf() : 0;
}

void write_lines(const KytSdkUicTextInterf* checks, int count) {
  KytSdkUicTextUserInputInfo line = {};
  line.account = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 0, 0, 0, 0, {}};
  line.text = "good or bad";
  while (count-- > 0) taken += checks->check_input_text(&line) == 0;
}

}  // namespace

int main(int count, char** arguments) {
  using namespace std::chrono_literals;
  if (count != 3) return 2;
  releases = arguments[2] == std::string_view("release");
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {arguments[1], arguments[1], nullptr, nullptr};
  const KytSdkCommInterf* const library = kyt_sdk_init_with_domain_and_proc_interf(&info, &domains);
  const KytSdkUicTextInitInfo callbacks = {take_verdict};
  const KytSdkUicTextInterf* const checks = kyt_sdk_get_uic_interf_text(&callbacks);
  if (!library || !checks) return 3;

  std::atomic<int> writing = releases ? 0 : 8;
  std::vector<std::jthread> writers;
  for (int i = writing; i > 0; --i) {
    writers.emplace_back([&] {
      write_lines(checks, 5000);
      --writing;
    });
  }
  if (releases) {
    write_lines(checks, 50);
    std::this_thread::sleep_for(60ms);  // then one pass of proc() has all fifty verdicts
  }
  const auto deadline = std::chrono::steady_clock::now() + 60s;
  while ((writing > 0 || verdicts < (releases ? 1 : taken.load())) &&
         std::chrono::steady_clock::now() < deadline) {
    library->proc();
    std::this_thread::sleep_for(1ms);
  }
  printf("%d taken, %d verdicts", taken.load(), verdicts.load());
  return kyt_sdk_release_busi_interf();
}
