// What the benchmarks of the packet road share: the whole link with a peer on loopback, and two
// ways to measure whatever sends to that peer. Rates count what has arrived.
#pragma once

#include <benchmark/benchmark.h>

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "commlib/comm/protocol/account.ksb.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"
#include "testing/network/loopback_tcp.h"

namespace link_rig {

// A plain package of the game's channel. Its body begins with the time at which it was made.
using Packet = std::array<uint8_t, 300>;
Packet packet_of_now();

// A peer that reads whatever comes.
class Peer {
 public:
  Peer();

  const QOL_Sockaddr_In& address() const { return listener_.address(); }
  size_t first_frame_length() const { return first_frame_length_; }
  size_t frames() const { return frames_; }
  size_t bytes() const { return bytes_; }
  void wait_for(size_t frames) const;

  // Adds the replies to a frame, if there are any. Null: the peer is silent.
  using Answer = std::function<void(std::string_view frame, std::string* replies)>;
  void answer_by(Answer answer);

  std::atomic<bool> echoes{false};
  std::atomic<size_t> times_packets_at{0};  // where in a frame they stand; 0 takes no times
  std::vector<int64_t> nanoseconds;         // from the call until here

 private:
  void read(LoopbackSocket& socket);
  size_t take_frames(const char* bytes, size_t length, std::string* replies);

  LoopbackListener listener_{9000};
  std::atomic<size_t> first_frame_length_{0};
  std::atomic<size_t> frames_{0};
  std::atomic<size_t> bytes_{0};
  std::mutex answer_mutex_;
  Answer answer_;
};

// The link, started once, has one connection to this one for each of its two proxies.
Peer& linked_peer();

AccountRecord player(uint32_t number);

// Hands one packet of a player to the link itself.
void send_to_link(const AccountRecord& account);

// Sends the same bytes as the link, to the same peer, and does nothing else: what a game would do
// by itself.
class BareWriter {
 public:
  BareWriter();

  void write_packet();
  void write(const std::string& frames) { socket_.send_n(frames.data(), frames.size()); }
  const std::string& frame() const { return frame_; }

 private:
  std::mutex mutex_;
  std::string frame_;
  LoopbackSocket socket_;
};

BareWriter& bare_writer();
void write_to_socket(const AccountRecord& account);

// A sender that finds the pipe full sleeps, as one does whose socket is full.
void wait_for_room();

using Send = std::function<void(const AccountRecord& account)>;

// Each thread is one player.
void on_threads(size_t count, const Send& work);

// Sends kFrames packets from so many threads, and returns the seconds until all have arrived.
inline constexpr size_t kFrames = 160'000;
double flood(size_t threads, const Send& send);

struct Way {
  const char* name;
  Send send;
};

// Tells the rate of each way, and how many times that of each other one the first has. They take
// turns, so that whatever else the machine does falls on all. The benchmark's argument is the
// number of threads.
void compare_rates(benchmark::State& state, const std::vector<Way>& ways);

// Tells how long a packet takes from the call to the peer, when each thread sends one a
// millisecond. The benchmark's argument is the number of threads.
void take_times(benchmark::State& state, const Send& send,
                size_t packet_at = kyt_sdk_impl::kHeadsSize);

}  // namespace link_rig
