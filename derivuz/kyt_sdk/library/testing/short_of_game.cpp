// Runs many game servers, in each of which some allocations (memory) or system calls (system) fail:
//
//   short_of_game BACKEND memory|system once|awhile|forever LIVES
//
//   once      a single call fails, in each game another one
//   awhile    all calls from that one on fail, until the game has tried everything
//   forever   all calls from that one on fail
//
// At least LIVES games run, or one for each call if a game makes fewer calls.
//
// After the shortage everything must work, and each text that the library has taken must have got
// one verdict. The output says what didn't.
#include <curl/curl.h>
#include <kyt_sdk/data_query.h>
#include <kyt_sdk/event_log.h>
#include <kyt_sdk/kyt_sdk.h>
#include <kyt_sdk/picture_check.h>
#include <kyt_sdk/safe_mode.h>
#include <kyt_sdk/self_check.h>
#include <kyt_sdk/sensitive_operations.h>
#include <kyt_sdk/server_api.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstring>
#include <map>
#include <string_view>
#include <thread>

#include "derivuz/kyt_sdk/library/testing/failing_calls.h"

namespace {

using std::chrono::milliseconds;

constexpr KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 0, 5, 0, 6, {}};
constexpr uint8_t kPacket[] = "\0\0\0\1\0\x16\0\0\0\7\0\0\0\0\0\0\0\0\0\0up";

constexpr int64_t kNever = INT64_MAX;

const char* backend;
const KytSdkAntiInterf* anti_cheat;
const KytSdkUicTextInterf* text_check;
std::atomic<int> packets{0}, texts{0}, verdicts{0};

template <class Condition>
bool within(milliseconds patience, Condition holds) {
  const auto deadline = std::chrono::steady_clock::now() + patience;
  while (!holds()) {
    if (std::chrono::steady_clock::now() > deadline) return false;
    std::this_thread::sleep_for(milliseconds(1));
  }
  return true;
}

bool start() {
  const KytSdkInitInfo game = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {backend, backend, nullptr, nullptr};
  const int32_t result = kyt_sdk_init_with_domain_interf(&game, &domains);
  return result == 0 || result == KYT_SDK_BACKEND_UNREACHABLE;
}

bool get_tables() {
  KytSdkAntiInitInfo for_packets = {};
  for_packets.send_data_to_client_ = [](const KytSdkAntiSendDataInfo*) { return ++packets, 0; };
  KytSdkUicTextInitInfo for_texts = {};
  for_texts.on_text_judge_result = [](auto*) { return ++verdicts, 0; };
  anti_cheat = kyt_sdk_get_anti_interf(&for_packets);
  text_check = kyt_sdk_get_uic_interf_text(&for_texts);
  return anti_cheat && text_check;
}

bool exchange_packets() {
  const int before = packets;
  KytSdkRecvDataInfo packet = {kAnn, sizeof(kPacket) - 1, kPacket, nullptr};
  return anti_cheat && anti_cheat->recv_data_from_client(&packet) == 0 &&
         within(milliseconds(50), [&] { return packets > before; });
}

bool judge_a_name() {
  char text[] = "good or b★ad";
  KytSdkUicNameUserInputInfo name = {sizeof(text) - 1, text, 1, 1, 0, 0};
  return text_check && text_check->judge_input_name(&name) == 0 &&
         strcmp(text, "good or ****") == 0;
}

// Returns whether the function accepts a record that names Ann. `fill` sets further members, and
// all others are 0.
template <class Record>
bool takes(int32_t (*function)(const Record*), void (*fill)(Record&) = nullptr) {
  static Record record;  // some records are larger than the stack
  record.account = kAnn;
  if (fill) fill(record);
  return function(&record) == 0;
}

template <class Result>
int32_t ignore(const Result*) {
  return 0;
}

bool write_a_text() {
  const auto fill = +[](KytSdkUicTextUserInputInfo& text) { text.text = "good or bad"; };
  return text_check && takes(text_check->check_input_text, fill) && ++texts;
}

bool check_a_picture() {
  const KytSdkPictureCheckInitInfo callbacks = {ignore};
  const auto* const table = kyt_sdk_get_picture_check_interf(&callbacks);
  return table && takes(
                      table->check_picture, +[](KytSdkPictureCheckInfo& picture) {
                        picture.pic_url = "https://pictures.test/ann";
                      });
}

bool check_several_texts() {
  const KytSdkUicMultiTextInitInfo callbacks = {[](auto*) { return ++verdicts, 0; }};
  const auto* const table = kyt_sdk_get_uic_interf_multi_text(&callbacks);
  const auto fill = +[](KytSdkUicMultiTextUserInputInfo& several) {
    several.multi_text_cnt = 1;
    several.multi_text_array[0].text = "bad";
  };
  return table && takes(table->check_input_multi_text, fill) && ++texts;
}

bool send_an_event() {
  const auto* const table = kyt_sdk_get_wlax_interf(nullptr);
  return table && takes(
                      table->send_wlax,
                      +[](WlaxEventInfo& event) { event.log_name = event.log_buf = "login"; });
}

bool ask_about_a_player() {
  const KytSdkDataQueryInitInfo callbacks = {ignore};
  const auto* const table = kyt_sdk_get_user_data_query_interf(&callbacks);
  return table && takes(table->query_user_info);
}

bool ask_for_a_page() {
  const SafemodeInitData callbacks = {ignore, ignore, ignore};
  const auto* const table = yuf_sdk_get_safemode_interf(&callbacks);
  return table && takes(
                      table->get_verify_url,
                      +[](YufSdkVerifyUrlRequest& request) { request.trace_id = "1"; });
}

bool ask_for_a_limit() {
  const YufSdkSensitiveInitInfo callbacks = {ignore, ignore, ignore};
  static const YufSdkSensitiveInterf* table;  // the library returns it only to the first call
  if (!table) table = yuf_sdk_get_sensitive_interf(&callbacks);
  return table && takes(table->query_limit);
}

bool check_itself() {
  const auto* const table = kyt_sdk_get_self_check_interf();
  return table && table->check_uic_plugin_ready().code == KYT_SDK_SELF_CHECK_READY;
}

bool use_the_server_api() {
  // The first getter that succeeds decides where the game gets its packets, and exchange_packets()
  // waits for them at the callback of `anti_cheat`.
  if (!anti_cheat) return false;
  const YufSdkAccount ann = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 0, 5};
  const auto* const core = __yuf_sdk_server_get_anti_cheat_core_object();
  return core && core->keep_alive_player(&ann) == 0;
}

constexpr struct {
  const char* name;
  bool (*works)();
} kSteps[] = {
    {"the start", start},
    {"the getters", get_tables},
    {"a packet each way", exchange_packets},
    {"the vocabulary", judge_a_name},
    {"a text", write_a_text},
    {"several texts", check_several_texts},
    {"a picture", check_a_picture},
    {"an event", send_an_event},
    {"a query", ask_about_a_player},
    {"safe mode", ask_for_a_page},
    {"sensitive operations", ask_for_a_limit},
    {"the self check", check_itself},
    {"the server API", use_the_server_api},
    {"one verdict on each text", [] { return verdicts == texts; }},
};

[[noreturn]] void give_up(const char* step) {
  printf("does not work: %s\n", step);
  exit(1);
}

// Plays one game. The process ends with 0 if all went well.
[[noreturn]] void live(FailingCalls& failing, int64_t first, std::string_view how_long,
                       std::atomic<int64_t>* calls) {
  constexpr milliseconds kPatience(10'000);
  alarm(60);
  failing.fail(first, how_long == "once" ? first : kNever);
  for (const auto& step : kSteps) {
    if (!within(kPatience, [&] { return step.works() || failing.have_begun(); }))
      give_up(step.name);
  }

  if (failing.have_begun() && how_long != "forever") {
    // Calls on the library's threads are to fail, too.
    std::this_thread::sleep_for(milliseconds(20));
    failing.end();
    for (const auto& step : kSteps) {
      if (!within(kPatience, step.works)) give_up(step.name);
    }
  }
  kyt_sdk_release_busi_interf();
  if (calls) *calls = failing.calls();
  exit(0);
}

}  // namespace

// Protobuf may lose a few bytes when an allocation fails, which isn't the library's fault.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
  return "detect_leaks=0";
}

int main(int count, char** arguments) {
  constexpr size_t kSideBySide = 12;  // more games than cores: a game waits for most of its time
  if (count != 5) return 2;
  backend = arguments[1];
  FailingCalls& failing = std::string_view(arguments[2]) == "memory" ? allocations : system_calls;
  auto* const calls = static_cast<std::atomic<int64_t>*>(
      mmap(nullptr, sizeof(int64_t), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));

  // libcurl's set-up makes thousands of allocations. If they were counted, a sample of the calls
  // would contain hardly any of the library's own.
  if (!getenv("KYT_COLD_CURL")) curl_global_init(CURL_GLOBAL_ALL);

  std::map<pid_t, int64_t> lives;  // the running games, each with the number of its first failure
  const auto begin_life = [&](int64_t first) {
    fflush(stdout);
    const pid_t child = fork();
    if (child == 0) live(failing, first, arguments[3], first == kNever ? calls : nullptr);
    lives[child] = first;
  };
  const auto wait_for_one = [&] {
    int status = 0;
    const int64_t first = lives.extract(wait(&status)).mapped();
    if (status != 0) printf("call %ld of %ld: status %#x\n", first, calls->load(), status);
  };

  begin_life(kNever);
  wait_for_one();
  if (*calls == 0) return 3;
  const int64_t step = std::max<int64_t>(*calls / atoi(arguments[4]), 1);
  for (int64_t first = 1; first <= *calls; first += step) {
    if (lives.size() == kSideBySide) wait_for_one();
    begin_life(first);
  }
  while (!lives.empty()) wait_for_one();
  return 0;
}
