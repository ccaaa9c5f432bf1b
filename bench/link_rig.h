// What the benchmarks that send packets share: the whole link, a peer on loopback that it sends to,
// and two ways to measure whatever sends to that peer. A packet counts when it has arrived there.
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

// A packet of a player's client, not enciphered. Its body begins with the time at which it was
// made.
using Packet = std::array<uint8_t, 300>;
Packet packet_of_now();

// A TCP server that reads all frames and counts them.
class Peer {
 public:
  Peer();

  const QOL_Sockaddr_In& address() const { return listener_.address(); }
  size_t first_frame_length() const { return first_frame_length_; }
  size_t frames() const { return frames_; }
  size_t bytes() const { return bytes_; }
  void wait_for(size_t frames) const;

  // An Answer appends the replies to a frame, if there are any. Without an Answer the peer is
  // silent.
  using Answer = std::function<void(std::string_view frame, std::string* replies)>;
  void answer_by(Answer answer);

  std::atomic<bool> echoes{false};  // whether it sends all bytes back

  // Where in a frame the packet begins. The peer then notes how long each packet was on its way, in
  // nanoseconds. 0 notes nothing.
  std::atomic<size_t> packet_at{0};
  std::vector<int64_t> nanoseconds;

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

// Starts the link at the first call. Returns the peer that plays both of its proxies.
Peer& linked_peer();

AccountRecord player(uint32_t number);

// Hands one packet of a player directly to the link, without the game's table and the plugins.
void send_to_link(const AccountRecord& account);

// Sends the same bytes as the link to the same peer, and does nothing else. It is the fastest way
// that a game could program by itself.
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

// Sleeps for a moment. Senders call this while the pipe is full.
void wait_for_room();

using Send = std::function<void(const AccountRecord& account)>;

// Runs `work` on `count` threads at once, each with a player of its own.
void on_threads(size_t count, const Send& work);

// Sends kFrames packets, shared out among the threads. Returns the seconds until all have arrived.
inline constexpr size_t kFrames = 160'000;
double flood(size_t threads, const Send& send);

struct Way {
  const char* name;
  Send send;
};

// Reports how many packets a second each way sends, and in a column "to_..." the first way's rate
// divided by that of each other way. The ways take turns, so that other programs disturb all alike.
// The benchmark's argument is the number of threads.
void compare_rates(benchmark::State& state, const std::vector<Way>& ways);

// Reports how long a packet takes from the call to the peer while each thread sends one packet a
// millisecond. The benchmark's argument is the number of threads.
void take_times(benchmark::State& state, const Send& send,
                size_t packet_at = kyt_sdk_impl::kHeadsSize);

}  // namespace link_rig
