// A game server with a crowd of players, who all write at once:
//
//   crowd_game BACKEND
//
// The library drives itself. The callback for the verdict on a line writes a second line, which is
// checked, too. The exit code is 0 if every line has got one verdict.
#include <kyt_sdk/kyt_sdk.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstring>
#include <thread>
#include <vector>

namespace {

constexpr uint32_t kPlayers = 8;
constexpr uint32_t kLinesOfEach = 100;
constexpr uint32_t kLines = kPlayers * kLinesOfEach;

const KytSdkUicTextInterf* checks = nullptr;
std::atomic<int> verdicts[2 * kLines];  // on the players' lines, and then on those of the callback
std::atomic<int> refused{0};

void write(uint32_t line) {
  KytSdkUicTextUserInputInfo text = {};
  strcpy(text.account.account_, "somebody");
  text.text = "good or bad";
  text.callback_data = reinterpret_cast<const char*>(&line);
  text.callback_data_len = sizeof(line);
  if (checks->check_input_text(&text) != 0) ++refused;
}

int32_t on_verdict(const KytSdkUicTextJudgeResultInfo* verdict) {
  uint32_t line;
  memcpy(&line, verdict->callback_data, sizeof(line));
  ++verdicts[line];
  if (line < kLines) write(kLines + line);
  return 0;
}

bool each_line_has(int count) {
  return std::all_of(std::begin(verdicts), std::end(verdicts),
                     [count](const auto& line) { return line == count; });
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return 2;
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {arguments[1], arguments[1], nullptr, nullptr};
  if (kyt_sdk_init_with_domain_interf(&info, &domains) != 0) return 3;
  constexpr KytSdkUicTextInitInfo kCallbacks = {on_verdict};
  checks = kyt_sdk_get_uic_interf_text(&kCallbacks);
  if (!checks) return 4;

  std::vector<std::thread> players;
  for (uint32_t player = 0; player < kPlayers; ++player) {
    players.emplace_back([player] {
      for (uint32_t i = 0; i < kLinesOfEach; ++i) write(player * kLinesOfEach + i);
    });
  }
  for (std::thread& player : players) player.join();
  for (int i = 0; i < 3000 && !each_line_has(1); ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  std::this_thread::sleep_for(std::chrono::milliseconds(200));  // a second verdict would come now
  const bool all_well = each_line_has(1) && refused == 0;
  return kyt_sdk_release_busi_interf() == 0 && all_well ? 0 : 5;
}
