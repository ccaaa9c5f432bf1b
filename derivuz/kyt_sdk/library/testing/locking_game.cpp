// A game that guards its players by a mutex. It holds the mutex while it calls the library, and its
// callback takes the mutex, too:
//
//   locking_game BACKEND
//
// Ann's client belongs to the integration checker, so the library itself sends her packet back to
// her. Inside the callback, the game passes on a packet of a bot, which comes back in the same way.
// If the game still waits for its own mutex after half a minute, a signal ends it.
#include <kyt_sdk/kyt_sdk.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

namespace {

constexpr KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, KYT_SDK_PLATFORM_PC, 0, 0, 0, 0, {}};
constexpr KytSdkAccount kBot = {"bot", KYT_SDK_ACCOUNT_OPENID, KYT_SDK_PLATFORM_PC, 0, 0, 0, 0, {}};

std::mutex players;
std::atomic<int> sent_back;
const KytSdkAntiInterf* anti;

int32_t pass_on_packet_of(const KytSdkAccount& player) {
  static constexpr uint8_t kEchoRequest[24] = {0, 0, 0, 1, 0, 24, 0x01, 0x35, 0x00, 0x01};
  KytSdkRecvDataInfo packet = {player, sizeof(kEchoRequest), kEchoRequest, nullptr};
  return anti->recv_data_from_client(&packet);
}

int32_t send_to_client(const KytSdkAntiSendDataInfo*) {
  const std::lock_guard guard(players);
  return sent_back++ == 0 ? pass_on_packet_of(kBot) : 0;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return 2;
  alarm(30);
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {arguments[1], arguments[1], nullptr, nullptr};
  const KytSdkAntiInitInfo callbacks = {send_to_client};
  if (kyt_sdk_init_with_domain_interf(&info, &domains) != 0) return 3;
  anti = kyt_sdk_get_anti_interf(&callbacks);
  if (!anti) return 3;
  {
    const std::lock_guard guard(players);
    if (pass_on_packet_of(kAnn) != 0) return 4;
  }
  while (sent_back < 2) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  return kyt_sdk_release_busi_interf();
}
