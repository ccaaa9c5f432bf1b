// Packets of 300 bytes on their way from the game's threads to a proxy, and back, beside a
// writer that only sends the same bytes from one thread. Rates count what has arrived. The CPU
// column counts all threads, the peer's among them: on a busy machine it tells more.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstring>
#include <ctime>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/qollib/os/tcp_options.h"
#include "commlib/qollib/tcp_connector.h"
#include "derivuz/kyt_sdk/base/account_adapter.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/link/environment.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/link/link_start.h"
#include "derivuz/kyt_sdk/plugins/channel_plugin.h"
#include "derivuz/kyt_sdk/plugins/proto_proc_plugin.h"
#include "derivuz/kyt_sdk/plugins/user_control_plugin.h"
#include "include/kyt_sdk/anti_cheat.h"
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

// A sender that finds the pipe full sleeps, as one does whose socket is full.
void wait_for_room() { std::this_thread::sleep_for(std::chrono::microseconds(100)); }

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
  while (KytSdkIOHelper::send_data(heading, packet.data(), packet.size()) != 0) wait_for_room();
}

// The functions that a game calls.
const KytSdkAntiInterfV5& anti_cheat() {
  static const KytSdkAntiInterfV5* const functions = [] {
    KytSdkChannelPlugin::instance();
    KytSdkUserControlPlugin::instance();
    KytSdkProtoProcPlugin::instance();
    KytSdkFramework::set_init_succ(true);
    const KytSdkAntiInitInfo callbacks = {[](const KytSdkAntiSendDataInfo*) { return 0; }};
    return kyt_sdk_get_anti_interf_v5(&callbacks);
  }();
  return *functions;
}

// The same number of bytes in the frame, out of what a player's client sent: two heads of 20
// bytes come before its packet.
void send_client_packet(const AccountRecord& account) {
  const auto bytes = packet_of_now();
  KytSdkRecvDataInfo packet = {KytSdkAccountAdapter::to_public(account), kPacket - 40,
                               reinterpret_cast<const uint8_t*>(bytes.data()), nullptr};
  while (anti_cheat().recv_data_from_client(&packet) != 0) wait_for_room();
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

// The argument is the number of threads.
void SendThroughTheLink(benchmark::State& state, void (*send)(const AccountRecord& account)) {
  Peer& peer = linked_peer();
  const auto threads = static_cast<size_t>(state.range(0));
  for (auto _ : state) {
    const size_t goal = peer.frames() + kFrames;
    on_threads(threads, [&](uint32_t thread) {
      const AccountRecord account = player(thread);
      for (size_t i = 0; i < kFrames / threads; ++i) send(account);
    });
    peer.wait_for(goal);
  }
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations() * kFrames));
}
BENCHMARK_CAPTURE(SendThroughTheLink, PlainBytes, send_packet)
    ->Arg(1)
    ->Arg(8)
    ->Arg(16)
    ->MeasureProcessCPUTime()
    ->UseRealTime();
BENCHMARK_CAPTURE(SendThroughTheLink, ClientPackets, send_client_packet)
    ->Arg(1)
    ->Arg(8)
    ->Arg(16)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

// Sends the same bytes as the link, and does nothing else.
class BareWriter {
 public:
  BareWriter() : frame_(linked_peer().frame_length(), '\0') {
    ksb::store_big_endian(frame_.data(), static_cast<uint32_t>(frame_.size()));
    QOL_Tcp_Connector().connect(&socket_, peer.address(), false);
    QOL_OS::send_small_data_at_once(socket_.get_handle());
  }

  void write_packet() {
    const std::lock_guard guard(mutex_);
    const auto packet = packet_of_now();
    frame_.replace(kHeadsSize, packet.size(), packet.data(), packet.size());
    socket_.send_n(frame_.data(), frame_.size());
  }

  void write(const std::string& frames) { socket_.send_n(frames.data(), frames.size()); }
  const std::string& frame() const { return frame_; }

  Peer peer;

 private:
  std::mutex mutex_;
  std::string frame_;
  LoopbackSocket socket_;
};

BareWriter& bare_writer() {
  static auto* const writer = new BareWriter;
  return *writer;
}

// The argument is the number of frames in one system call.
void WriteTheSameBytes(benchmark::State& state) {
  BareWriter& writer = bare_writer();
  const auto together = static_cast<size_t>(state.range(0));
  std::string frames;
  for (size_t i = 0; i < together; ++i) frames += writer.frame();
  for (auto _ : state) {
    const size_t goal = writer.peer.frames() + kFrames;
    for (size_t i = 0; i < kFrames; i += together) writer.write(frames);
    writer.peer.wait_for(goal);
  }
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations() * kFrames));
}
BENCHMARK(WriteTheSameBytes)->Arg(1)->Arg(100)->MeasureProcessCPUTime()->UseRealTime();

// How long a packet takes from the call to the peer, when each thread sends one a
// millisecond.
template <class Send>
void take_times(benchmark::State& state, Peer& peer, Send send) {
  constexpr size_t kEach = 1000;
  const auto threads = static_cast<size_t>(state.range(0));
  for (auto _ : state) {
    peer.nanoseconds.clear();
    peer.times = true;
    const size_t goal = peer.frames() + threads * kEach;
    on_threads(threads, [&](uint32_t thread) {
      const AccountRecord account = player(thread);
      for (size_t i = 0; i < kEach; ++i) {
        send(account);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
    });
    peer.wait_for(goal);
    peer.times = false;
  }
  std::ranges::sort(peer.nanoseconds);
  const size_t count = peer.nanoseconds.size();
  state.counters["median_us"] = static_cast<double>(peer.nanoseconds[count / 2]) / 1e3;
  state.counters["p99_us"] = static_cast<double>(peer.nanoseconds[count * 99 / 100]) / 1e3;
}

void TimeThroughTheLink(benchmark::State& state) { take_times(state, linked_peer(), send_packet); }
BENCHMARK(TimeThroughTheLink)->Arg(1)->Arg(8)->Arg(16)->Iterations(1)->UseRealTime();

void TimeOfTheWriter(benchmark::State& state) {
  take_times(state, bare_writer().peer, [](const AccountRecord&) { bare_writer().write_packet(); });
}
BENCHMARK(TimeOfTheWriter)->Arg(1)->Arg(8)->Arg(16)->Iterations(1)->UseRealTime();

// To the peer, which sends it back, and out of the receive pipe. At most so many packets are
// on their way as the pipes hold.
void SendAndReceive(benchmark::State& state) {
  constexpr size_t kUnderWay = 4096;
  Peer& peer = linked_peer();
  peer.echoes = true;
  std::vector<uint8_t> buffer(65536);
  const AccountRecord account = player(1);
  size_t sent = 0;
  for (size_t received = 0; auto _ : state) {
    for (; sent < received + kUnderWay; ++sent) send_packet(account);
    AccountRecord named;
    int32_t result = 0;
    while (!KytSdkIOHelper::get_recv_appframe(buffer.data(), 65536, &named, &result))
      std::this_thread::yield();
    ++received;
  }
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations()));
  for (size_t left = kUnderWay - 1; left > 0;) {
    AccountRecord named;
    int32_t result = 0;
    if (KytSdkIOHelper::get_recv_appframe(buffer.data(), 65536, &named, &result)) --left;
  }
  peer.echoes = false;
}
BENCHMARK(SendAndReceive)->UseRealTime();

// What the link costs a game server that sends nothing, in percent of one core.
void DoNothing(benchmark::State& state) {
  linked_peer();
  const clock_t before = clock();  // processor time
  for (auto _ : state) std::this_thread::sleep_for(std::chrono::seconds(2));
  state.counters["core_percent"] =
      100.0 * static_cast<double>(clock() - before) / CLOCKS_PER_SEC / 2;
}
BENCHMARK(DoNothing)->Iterations(1)->UseRealTime();

}  // namespace
