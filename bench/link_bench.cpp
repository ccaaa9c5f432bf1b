// Packets of 300 bytes on their way from the game's threads to a proxy, and back, beside a
// writer that only sends the same bytes from one thread. Rates count what has arrived.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstring>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/qollib/tcp_connector.h"
#include "derivuz/kyt_sdk/link/comm_service.h"
#include "derivuz/kyt_sdk/link/environment.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "testing/fixed_resolver.h"
#include "testing/loopback_tcp.h"

namespace {

using namespace kyt_sdk_impl;
using Clock = std::chrono::steady_clock;

constexpr size_t kPacket = 300;
constexpr size_t kFrames = 160'000;

// Every packet begins with the time at which it was sent.
std::array<char, kPacket> packet_of_now() {
  std::array<char, kPacket> packet{};
  ksb::store(packet.data(), Clock::now().time_since_epoch().count());
  return packet;
}

// A peer that reads whatever comes. All frames have one length.
class Peer {
 public:
  Peer() {
    std::thread([this] {
      for (;;) {
        LoopbackSocket socket = listener_.accept();
        if (socket.get_handle() >= 0) {
          std::thread([this, socket = std::move(socket)]() mutable { read(socket); }).detach();
        }
      }
    }).detach();
  }

  const QOL_Sockaddr_In& address() const { return listener_.address(); }
  size_t frame_length() const { return frame_length_; }
  size_t frames() const { return bytes_ / std::max<size_t>(1, frame_length_); }
  void wait_for(size_t frames) const {
    while (this->frames() < frames) std::this_thread::sleep_for(std::chrono::microseconds(20));
  }

  std::atomic<bool> echoes{false};
  std::atomic<bool> times{false};
  std::vector<int64_t> nanoseconds;  // from the call until here, while it times

 private:
  void read(LoopbackSocket& socket) {
    std::vector<char> buffer(1 << 18);
    size_t rest = 0;  // of a frame that has yet to arrive whole
    for (;;) {
      const ssize_t count = socket.recv(buffer.data() + rest, buffer.size() - rest);
      if (count <= 0) return;
      if (frame_length_ == 0) frame_length_ = ksb::load_big_endian<uint32_t>(buffer.data());
      if (echoes) socket.send_n(buffer.data() + rest, static_cast<size_t>(count));
      const size_t end = rest + static_cast<size_t>(count);
      const size_t whole = end / frame_length_ * frame_length_;
      if (times) take_times(buffer.data(), whole);
      memmove(buffer.data(), buffer.data() + whole, end - whole);
      rest = end - whole;
      bytes_ += static_cast<size_t>(count);
    }
  }

  void take_times(const char* frames, size_t length) {
    const int64_t now = Clock::now().time_since_epoch().count();
    for (size_t at = 0; at < length; at += frame_length_)
      nanoseconds.push_back(now - ksb::load<int64_t>(frames + at + kHeadsSize));
  }

  LoopbackListener listener_{9000};
  std::atomic<size_t> frame_length_{0};
  std::atomic<size_t> bytes_{0};
};

AccountRecord player(uint32_t number) {
  AccountRecord account;
  account.construct();
  snprintf(account.account_id_.account_, sizeof(account.account_id_.account_), "player-%05u",
           number);
  return account;
}

void send_packet(const AccountRecord& account) {
  const auto packet = packet_of_now();
  const FrameHeading heading{
      .command = 313030, .receiver = {5500, 0}, .proxy = {kDataProxy, 0}, .account = &account};
  while (KytSdkIOHelper::send_data(heading, packet.data(), packet.size()) != 0)
    std::this_thread::yield();  // the pipe is full
}

// The whole link, started once, with one connection to a peer.
Peer& linked_peer() {
  static Peer* const peer = [] {
    auto* const made = new Peer;
    new FixedResolver({{"data.test", {made->address().ip_text()}}});
    const ProxyDomains domains{"data.test", "", nullptr, nullptr};
    auto& controler = KytSdkEnvironmentControler::instance();
    controler.set_environment_type(kProductEnvironment);
    controler.save_customized_domain_if_need(&domains, 1);
    uint32_t network_status = 0;
    KytSdkCommService::init(1, &network_status, [] { return 0; });
    send_packet(player(0));
    made->wait_for(1);
    return made;
  }();
  return *peer;
}

void on_threads(size_t count, const std::function<void(uint32_t)>& work) {
  std::vector<std::thread> threads;
  for (uint32_t i = 0; i < count; ++i) threads.emplace_back(work, i);
  for (auto& thread : threads) thread.join();
}

void SendThroughTheLink(benchmark::State& state) {
  Peer& peer = linked_peer();
  const auto threads = static_cast<size_t>(state.range(0));
  for (auto _ : state) {
    const size_t goal = peer.frames() + kFrames;
    on_threads(threads, [&](uint32_t thread) {
      const AccountRecord account = player(thread);
      for (size_t i = 0; i < kFrames / threads; ++i) send_packet(account);
    });
    peer.wait_for(goal);
  }
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations() * kFrames));
}
BENCHMARK(SendThroughTheLink)->Arg(1)->Arg(8)->Arg(16)->UseRealTime();

// The argument is the number of frames in one system call.
void WriteTheSameBytes(benchmark::State& state) {
  const size_t length = linked_peer().frame_length();
  Peer peer;
  LoopbackSocket socket;
  QOL_Tcp_Connector().connect(&socket, peer.address(), false);
  std::string frames(length * static_cast<size_t>(state.range(0)), '\0');
  for (size_t at = 0; at < frames.size(); at += length)
    ksb::store_big_endian(frames.data() + at, static_cast<uint32_t>(length));
  for (auto _ : state) {
    const size_t goal = peer.frames() + kFrames;
    for (size_t i = 0; i < kFrames; i += static_cast<size_t>(state.range(0)))
      socket.send_n(frames.data(), frames.size());
    peer.wait_for(goal);
  }
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations() * kFrames));
}
BENCHMARK(WriteTheSameBytes)->Arg(1)->Arg(100)->UseRealTime();

}  // namespace
