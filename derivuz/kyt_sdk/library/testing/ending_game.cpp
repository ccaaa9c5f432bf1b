// A game that ends a thread, or itself, while the library is at work for it:
//
//   ending_game BACKEND cancel    cancels threads that start the library, write or call proc(), and
//                                 one whose callback hangs
//   ending_game BACKEND release   cancels a thread that releases the library while a callback hangs
//   ending_game BACKEND exit      exits while another thread asks for the text check
//   ending_game BACKEND handler   a signal handler exits, on the thread that asks for the check
//
// The exit code is 0 if the game has ended as it wanted to.
#include <kyt_sdk/kyt_sdk.h>
#include <pthread.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <string_view>
#include <thread>

namespace {

using namespace std::chrono_literals;

const char* backend = nullptr;
const KytSdkCommInterf* library = nullptr;
const KytSdkUicTextInterf* checks = nullptr;
std::atomic<bool> hangs{false};  // the game's callback, from its next call on
std::atomic<bool> was_called{false};

void start() {
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {backend, backend, nullptr, nullptr};
  library = kyt_sdk_init_with_domain_and_proc_interf(&info, &domains);
}

void ask_for_text_check() {
  const KytSdkUicTextInitInfo callbacks = {[](const KytSdkUicTextJudgeResultInfo*) {
    was_called = true;
    while (hangs) usleep(1000);
    return 0;
  }};
  checks = kyt_sdk_get_uic_interf_text(&callbacks);
}

void write_line() {
  KytSdkUicTextUserInputInfo line = {};
  line.account = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 0, 0, 0, 0, {}};
  line.text = "good or bad";
  checks->check_input_text(&line);
}

// If the thread were cancelled in this destructor, the whole process would end.
void say_goodbye() {
  struct Session {
    ~Session() { write_line(); }
  } session;
}

// Cancels a thread that calls `work` again and again. Returns whether the thread has ended by that.
bool cancel(void (*work)(), std::chrono::microseconds after) {
  pthread_t thread;
  const auto work_on = [](void* work) -> void* {
    for (;; pthread_testcancel()) reinterpret_cast<void (*)()>(work)();
  };
  if (pthread_create(&thread, nullptr, work_on, reinterpret_cast<void*>(work)) != 0) return false;
  std::this_thread::sleep_for(after);
  void* result = nullptr;
  return pthread_cancel(thread) == 0 && pthread_join(thread, &result) == 0 &&
         result == PTHREAD_CANCELED;
}

int cancel_threads() {
  if (!cancel(start, 1ms)) return 3;
  start();
  ask_for_text_check();
  if (!library || !checks) return 4;
  for (int i = 0; i < 50; ++i) {
    if (!cancel(say_goodbye, i * 20us)) return 5;
    if (!cancel([] { library->proc(); }, i * 20us)) return 6;
  }
  hangs = true;
  write_line();
  if (!cancel([] { library->proc(); }, 100ms)) return 7;
  hangs = false;
  return kyt_sdk_release_busi_interf();
}

int cancel_release() {
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {backend, backend, nullptr, nullptr};
  // After this start, callbacks come on a thread of the library.
  if (kyt_sdk_init_with_domain_interf(&info, &domains) != 0) return 3;
  ask_for_text_check();
  if (!checks) return 4;
  hangs = true;
  write_line();
  while (!was_called) std::this_thread::sleep_for(1ms);
  if (!cancel([] { kyt_sdk_release_busi_interf(); }, 100ms)) return 5;
  if (kyt_sdk_init_with_domain_interf(&info, &domains) == 0) return 6;
  hangs = false;
  return kyt_sdk_release_busi_interf();
}

}  // namespace

// Options for the thread sanitiser. exit() isn't made for signal handlers, but games call it there.
// And if a thread is cancelled in a system call, the sanitiser overlooks what it unlocks then.
extern "C" __attribute__((visibility("default"))) const char* __tsan_default_options() {
  return "report_signal_unsafe=0:report_mutex_bugs=0";
}

int main(int count, char** arguments) {
  if (count != 3) return 2;
  backend = arguments[1];
  const std::string_view way = arguments[2];
  if (way == "cancel") return cancel_threads();
  if (way == "release") return cancel_release();
  start();
  if (!library) return 3;
  if (way == "exit") {
    std::thread(ask_for_text_check).detach();
    std::this_thread::sleep_for(300ms);
    exit(0);
  }
  signal(SIGTERM, [](int) { exit(0); });
  std::thread([asking = pthread_self()] {
    std::this_thread::sleep_for(300ms);
    pthread_kill(asking, SIGTERM);
  }).detach();
  ask_for_text_check();
  return 4;
}
