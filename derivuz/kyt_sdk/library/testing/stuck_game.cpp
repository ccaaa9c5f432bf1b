// A game whose players post long texts until the library takes no more, while nobody calls proc()
// for two minutes:
//
//   stuck_game BACKEND
//
// The exit code is 0 if each call that was taken has got its verdicts in the end.
#include <kyt_sdk/kyt_sdk.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <string>
#include <thread>
#include <vector>

namespace {

constinit std::atomic<int> seconds_skipped{0};
std::atomic<int> taken, judged;

int32_t take_verdicts(const KytSdkUicMultiTextJudgeResultInfo*) {
  ++judged;
  return 0;
}

void post_until_refused(const KytSdkUicMultiTextInterf* checks) {
  const std::string longest(14999, 'x');
  KytSdkUicMultiTextUserInputInfo posts = {};
  posts.account = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 0, 0, 0, 0, {}};
  posts.multi_text_cnt = 10;
  for (KytSdkUicMultiTextItem& post : posts.multi_text_array) post.text = longest.c_str();
  while (checks->check_input_multi_text(&posts) == 0) ++taken;
}

}  // namespace

// The library's clocks go by this function.
extern "C" __attribute__((visibility("default"))) int clock_gettime(clockid_t clock,
                                                                    timespec* now) noexcept {
  const long result = syscall(SYS_clock_gettime, clock, now);
  now->tv_sec += seconds_skipped;
  return static_cast<int>(result);
}

int main(int count, char** arguments) {
  if (count != 2) return 2;
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {arguments[1], arguments[1], nullptr, nullptr};
  const KytSdkCommInterf* const library = kyt_sdk_init_with_domain_and_proc_interf(&info, &domains);
  const KytSdkUicMultiTextInitInfo callbacks = {take_verdicts};
  const KytSdkUicMultiTextInterf* const checks = kyt_sdk_get_uic_interf_multi_text(&callbacks);
  if (!library || !checks) return 3;

  std::vector<std::jthread> players;
  for (int i = 0; i < 16; ++i) players.emplace_back(post_until_refused, checks);
  players.clear();
  seconds_skipped = 120;
  post_until_refused(checks);
  for (int i = 0; i < 30000 && judged < taken; ++i) {
    library->proc();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  const bool all_judged = taken > 0 && judged == taken;
  return kyt_sdk_release_busi_interf() == 0 && all_judged ? 0 : 4;
}
