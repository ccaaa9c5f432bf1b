// A game server that was written in a hurry. Its threads call the library's functions in any order,
// with records that hold any bytes, also from inside of callbacks:
//
//   hostile_game BACKEND SEED
//
// All random choices follow from the seed, also how the game ends. The exit code is 0 if it does
// end.
#include <kyt_sdk/kyt_sdk.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <random>
#include <string>
#include <thread>
#include <vector>

namespace {

using std::chrono::milliseconds;

// After a while, the threads may also release the library, unless the game is to end unreleased.
enum Ending { kAfterAFork, kUnreleased, kByExitAmongThreads, kReleased, kEndings };

std::atomic<uint32_t> seed{0};
std::atomic<bool> may_release{false};
std::atomic<bool> is_over{false};
const char* backend = nullptr;

// Returns a random number. Each thread has a series of its own.
uint32_t any(uint32_t below) {
  thread_local std::minstd_rand random(seed += 7919);
  return static_cast<uint32_t>(random()) % below;
}

template <class Record>
Record any_record() {
  Record record{};
  auto* const bytes = reinterpret_cast<uint8_t*>(&record);
  if (any(4) == 0) return record;
  for (size_t i = 0; i < sizeof(record); ++i) bytes[i] = static_cast<uint8_t>(any(256));
  return record;
}

KytSdkAccount any_account() {
  if (any(8) == 0) return any_record<KytSdkAccount>();  // its name may lack the NUL
  KytSdkAccount account = {};
  strcpy(account.account_, any(2) ? "ann" : "");
  account.plat_id_ = static_cast<uint16_t>(any(4));
  return account;
}

const char* any_text() {
  // Never deleted: threads still use it while the process ends.
  static const auto* const long_text = new std::string(70000, 'x');
  const char* const texts[] = {nullptr, "", "Ann", "\xff\xfe|\n%s%n", long_text->c_str()};
  return texts[any(5)];
}

void call_anything();

// All callbacks do this. They read every byte that they get, so a sanitiser sees a wrong length.
int32_t in_callback(const void* data, size_t length) {
  volatile uint8_t sum = 0;
  for (size_t i = 0; i < length; ++i) sum = sum + static_cast<const uint8_t*>(data)[i];
  if (any(4) == 0) call_anything();
  return static_cast<int32_t>(any(3));
}

int32_t to_client(const KytSdkAntiSendDataInfo* packet) {
  return in_callback(packet->anti_data, packet->anti_data_len);
}
int32_t punish(const KytSdkPunishInfo* order) {
  in_callback(order->punish_info, order->punish_info_len);
  return in_callback(order->punish_reason, order->punish_reason_len);
}
int32_t on_verdict(const KytSdkUicTextJudgeResultInfo* verdict) {
  in_callback(verdict->filtered_text, strlen(verdict->filtered_text));
  return in_callback(verdict->callback_data, verdict->callback_data_len);
}

void start() {
  KytSdkInitInfo game = {nullptr, any(8) ? 1234u : 0, "token"};
  const KytSdkProxyDomainInfo domains = {backend, any(2) ? backend : nullptr, nullptr, nullptr};
  const KytSdkAccessInfo access = {KYT_SDK_NETWORK_OTHER, KYT_SDK_ENVIRONMENT_PRODUCT, domains};
  if (any(4) == 0) memset(game.auth_token, 'x', sizeof(game.auth_token));
  switch (any(4)) {
    case 0:
      kyt_sdk_init_with_domain_interf(&game, &domains);
      break;
    case 1:
      kyt_sdk_init_with_access_info_interf(&game, &access);
      break;
    case 2:
      kyt_sdk_init_with_domain_interf(nullptr, nullptr);
      break;
    default:
      if (const auto* const library = kyt_sdk_init_with_domain_and_proc_interf(&game, &domains))
        library->proc();
  }
}

void send_packet() {
  constexpr KytSdkAntiInitInfo kCallbacks = {to_client};
  const KytSdkAntiInterf* const anti = kyt_sdk_get_anti_interf(any(16) ? &kCallbacks : nullptr);
  if (!anti) return;
  std::vector<uint8_t> packet(any(8) ? any(600) : any(80000));
  for (uint8_t& byte : packet) byte = static_cast<uint8_t>(any(256));
  // The commands of packages that the library itself reads: an enciphered one, merged ones, one
  // with an account, a piece of a PC client's packet, and an echo request.
  constexpr uint8_t kCommands[][4] = {
      {1, 0x0A, 0, 9}, {1, 0x0A, 0, 0x1B}, {1, 0x0A, 0, 0x23}, {0x10, 0, 0, 0}, {1, 0x35, 0, 1}};
  if (packet.size() > 20 && any(2)) {  // with a right head, the library also looks at the rest
    const uint8_t head[] = {0, 0, 0, 1, uint8_t(packet.size() >> 8), uint8_t(packet.size())};
    memcpy(packet.data(), head, sizeof(head));
    memcpy(packet.data() + sizeof(head), kCommands[any(5)], 4);
  }
  KytSdkRecvDataInfo data = {any_account(), static_cast<uint32_t>(packet.size()),
                             any(32) ? packet.data() : nullptr, nullptr};
  anti->recv_data_from_client(any(32) ? &data : nullptr);
}

void tell_of_player() {
  const KytSdkOsaInterf* const players = kyt_sdk_get_osa_inf();
  if (!players) return;
  KytSdkAddUserExInfo player = {any_account(), any(UINT32_MAX), any_text(), nullptr};
  const KytSdkDelUserInfo leaving = {any_account(), nullptr};
  players->add_user(any(32) ? &player : nullptr);
  players->tick_user(any(32) ? &player : nullptr);
  players->del_user(any(32) ? &leaving : nullptr);
}

void check_text() {
  constexpr KytSdkUicTextInitInfo kCallbacks = {on_verdict};
  const KytSdkUicTextInterf* const checks = kyt_sdk_get_uic_interf_text(&kCallbacks);
  if (!checks) return;
  KytSdkUicTextUserInputInfo text = {};
  text.account = any_account();
  text.text = any_text();
  text.role_name = any_text();
  text.extra_data = any_text();
  checks->check_input_text(any(32) ? &text : nullptr);
}

void ask_for_punishments() {
  constexpr KytSdkPunishInitInfo kCallbacks = {punish};
  kyt_sdk_init_punish_inf(any(4) ? &kCallbacks : nullptr);
}

void call_anything() {
  switch (any(may_release ? 40 : 39)) {
    case 0:
    case 1:
      return start();
    case 2:
      return ask_for_punishments();
    case 3:
      kyt_sdk_get_sdk_info()->get_version();
      return;
    case 39:
      kyt_sdk_release_busi_interf();
      return;
    default:
      break;
  }
  if (any(3) == 0) return tell_of_player();
  if (any(3) == 0) return check_text();
  send_packet();
}

// Forks a child that also calls anything. Returns whether it has ended well. The child doesn't call
// exit(): other libraries may then wait for a lock that another thread held during the fork.
bool child_ends() {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
  return true;  // the sanitisers' own locks may be held when a process with threads forks
#endif
  const pid_t child = fork();
  if (child == 0) {
    for (int i = 0; i < 20; ++i) call_anything();
    _exit(0);
  }
  int status = 0;
  return waitpid(child, &status, 0) == child && status == 0;
}

}  // namespace

// The sanitisers call these functions to get their options. The game may end while threads still
// run and hold memory, which is no fault here.
extern "C" __attribute__((visibility("default"))) const char* __tsan_default_options() {
  return "report_thread_leaks=0";
}
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
  return "detect_leaks=0";
}

int main(int count, char** arguments) {
  if (count != 3) return 2;
  backend = arguments[1];
  seed = static_cast<uint32_t>(atoi(arguments[2])) * 104729;
  const auto ending = static_cast<Ending>(any(kEndings));

  std::vector<std::thread> threads;
  for (int i = 0; i < 6; ++i) {
    threads.emplace_back([] {
      while (!is_over) call_anything();
    });
  }
  std::this_thread::sleep_for(milliseconds(any(100)));
  if (ending == kAfterAFork && !child_ends()) _exit(3);
  may_release = ending != kUnreleased;
  std::this_thread::sleep_for(milliseconds(any(100)));
  if (ending == kByExitAmongThreads) exit(0);  // all other threads still call functions
  is_over = true;
  for (std::thread& thread : threads) thread.join();
  return ending == kReleased ? kyt_sdk_release_busi_interf() : 0;
}
