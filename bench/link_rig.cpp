/*
 * Measures senders by what arrives at a TCP peer on loopback. A sender stamps a packet with the
 * clock and hands it to the link or to a bare socket; the peer's reading threads cut the stream
 * into frames, count them and, if asked, time them. The measuring functions read the count first,
 * add what they are about to send and wait until it reaches that goal, so only one of them may run
 * at a time. The link must be up before the bare writer exists, since that copies the length of
 * the link's first frame.
 */
#include "bench/link_rig.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <thread>

#include "bench/seconds.h"
#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/net/tcp_options.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/link/link_start.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/heads.ksb.h"
#include "testing/network/fixed_resolver.h"

namespace link_rig {
namespace {

using namespace kyt_sdk_impl;
using namespace std::string_literals;
using Clock = std::chrono::steady_clock;

constexpr size_t kTimeAt = sizeof(GameChannelPkgHead);

// Ticks of the clock, which take_frames notes as nanoseconds. That holds where steady_clock counts
// nanoseconds, as in libstdc++ and libc++.
int64_t now() { return Clock::now().time_since_epoch().count(); }

}  // namespace

Packet packet_of_now() {
  Packet packet{};
  ksb::store_big_endian<uint16_t>(packet.data() + offsetof(GameChannelPkgHead, pkg_len_),
                                  sizeof(packet));
  ksb::store(packet.data() + kTimeAt, now());
  return packet;
}

Peer::Peer() {
  // The threads are detached and never joined, and they use the peer's members, so a Peer must
  // live until the process ends.
  std::thread([this] {
    for (;;) {
      LoopbackSocket socket = listener_.accept();
      if (socket.get_handle() >= 0) {
        std::thread([this, socket = std::move(socket)]() mutable { read(socket); }).detach();
      }
    }
  }).detach();
}

// The count runs over all connections and never restarts, so a caller takes its goal from frames()
// before it sends. There is no time limit.
void Peer::wait_for(size_t frames) const {
  while (frames_ < frames) std::this_thread::sleep_for(std::chrono::microseconds(20));
}

// take_frames holds this mutex while it calls the Answer, so an Answer must not call answer_by
// itself: it would lock the mutex twice.
void Peer::answer_by(Answer answer) {
  const std::lock_guard guard(answer_mutex_);
  answer_ = std::move(answer);
}

void Peer::read(LoopbackSocket& socket) {
  std::string replies;
  std::vector<char> buffer(1 << 18);
  size_t rest = 0;  // bytes of a frame whose end hasn't come yet
  for (;;) {
    const ssize_t count = socket.recv(buffer.data() + rest, buffer.size() - rest);
    if (count <= 0) return;
    // Echoes just the new bytes. Those before `rest` went back when they arrived.
    if (echoes) socket.send_n(buffer.data() + rest, static_cast<size_t>(count));
    const size_t end = rest + static_cast<size_t>(count);
    const size_t taken = take_frames(buffer.data(), end, &replies);
    if (!replies.empty()) socket.send_n(replies.data(), replies.size());
    replies.clear();
    rest = end - taken;
    // Moves the cut-off frame to the front, where the next recv continues it. With frames of 400
    // bytes and 1000 received, 800 are taken and 200 move.
    memmove(buffer.data(), buffer.data() + taken, rest);
  }
}

// Returns how many of the bytes were whole frames.
size_t Peer::take_frames(const char* bytes, size_t length, std::string* replies) {
  const std::lock_guard guard(answer_mutex_);
  // One arrival time for the whole batch, so the work on earlier frames doesn't count as travel
  // time of later ones.
  const int64_t arrival = now();
  const size_t packet = packet_at;
  size_t at = 0, frames = 0;
  for (; length - at >= kHeadsSize; ++frames) {
    const size_t frame_length = ksb::load_big_endian<uint32_t>(bytes + at);
    // The end of this frame is still to come. It stays in the buffer and is looked at again after
    // the next recv.
    if (frame_length > length - at) break;
    if (first_frame_length_ == 0) first_frame_length_ = frame_length;
    if (packet != 0)
      nanoseconds.push_back(arrival - ksb::load<int64_t>(bytes + at + packet + kTimeAt));
    if (answer_) answer_({bytes + at, frame_length}, replies);
    at += frame_length;
  }
  bytes_ += at;
  // Raised last: when wait_for sees the new count, the bytes, times and first length of these
  // frames are already in place.
  frames_ += frames;
  return at;
}

Peer& linked_peer() {
  static Peer* const peer = [] {
    auto* const made = new Peer;
    new FixedResolver({{"data.test", {made->address().ip_text()}}});
    const ProxyDomains domains{"data.test", "data.test", nullptr, nullptr};
    auto& controler = KytSdkEnvironmentControler::instance();
    controler.set_environment_type(kProductEnvironment);
    controler.save_customized_domain_if_need(&domains, 1);
    KytSdkCommService::init(1, [] { return 0; });
    // This packet makes the link send its first frame. Waiting for it means that
    // first_frame_length() is set for every caller. send_to_link must not call linked_peer, which
    // is still being initialized here.
    send_to_link(player(0));
    made->wait_for(1);
    return made;
  }();
  return *peer;
}

AccountRecord player(uint32_t number) {
  AccountRecord account;
  account.construct();
  snprintf(account.account_id_.account_, sizeof(account.account_id_.account_), "player-%05u",
           number);
  return account;
}

void send_to_link(const AccountRecord& account) {
  // Stamped once, before the first attempt, so the time spent waiting for room counts as part of
  // the packet's way.
  const Packet packet = packet_of_now();
  const FrameHeading heading{.command = commands::kChannelData,
                             .receiver = {5500, 0},
                             .proxy = {kDataProxy, 0},
                             .account = &account};
  while (KytSdkIOHelper::send_data(heading, packet.data(), packet.size()) != 0) wait_for_room();
}

BareWriter::BareWriter() : frame_(linked_peer().first_frame_length(), '\0') {
  ksb::store_big_endian(frame_.data(), static_cast<uint32_t>(frame_.size()));
  QOL_Tcp_Connector().connect(&socket_, linked_peer().address(), false);
  QOL_OS::send_small_data_at_once(socket_.get_handle());
}

void BareWriter::write_packet() {
  // All threads share one frame buffer and one socket, so the lock has to cover both filling and
  // sending.
  const std::lock_guard guard(mutex_);
  ksb::store(frame_.data() + kHeadsSize, packet_of_now());
  socket_.send_n(frame_.data(), frame_.size());
}

BareWriter& bare_writer() {
  static auto* const writer = new BareWriter;
  return *writer;
}

void write_to_socket(const AccountRecord&) { bare_writer().write_packet(); }

void wait_for_room() { std::this_thread::sleep_for(std::chrono::microseconds(100)); }

void on_threads(size_t count, const Send& work) {
  std::vector<std::thread> threads;
  for (uint32_t i = 0; i < count; ++i) threads.emplace_back(work, player(i));
  for (auto& thread : threads) thread.join();
}

double flood(size_t threads, const Send& send) {
  Peer& peer = linked_peer();
  // The division drops a remainder, and the goal leaves it out too. 3 threads send 53333 each and
  // wait for 159999, not for 160000, which would never arrive.
  const size_t from_each = kFrames / threads;
  const size_t goal = peer.frames() + from_each * threads;
  return seconds([&] {
    on_threads(threads, [&](const AccountRecord& account) {
      for (size_t i = 0; i < from_each; ++i) send(account);
    });
    peer.wait_for(goal);
  });
}

void compare_rates(benchmark::State& state, const std::vector<Way>& ways) {
  const auto threads = static_cast<size_t>(state.range(0));
  std::vector<double> times(ways.size());
  for (auto _ : state) {
    for (size_t i = 0; i < ways.size(); ++i) times[i] += flood(threads, ways[i].send);
  }
  const auto packets = static_cast<double>(state.iterations() * kFrames);
  for (size_t i = 0; i < ways.size(); ++i) {
    state.counters[ways[i].name + "_per_second"s] = packets / times[i];
    // Times are the inverse of rates: if the first way takes 0.5 s and this one 1 s, the column
    // shows 2.
    if (i > 0) state.counters["to_"s + ways[i].name] = times[i] / times[0];
  }
}

void take_times(benchmark::State& state, const Send& send, size_t packet_at) {
  Peer& peer = linked_peer();
  constexpr size_t kEach = 1000;
  const auto threads = static_cast<size_t>(state.range(0));
  for (auto _ : state) {
    // Cleared without a lock, which is possible only because no frames are under way between two
    // measurements.
    peer.nanoseconds.clear();
    peer.packet_at = packet_at;
    const size_t goal = peer.frames() + threads * kEach;
    on_threads(threads, [&](const AccountRecord& account) {
      for (size_t i = 0; i < kEach; ++i) {
        send(account);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
    });
    peer.wait_for(goal);
    peer.packet_at = 0;
  }
  const size_t count = peer.nanoseconds.size();
  // Also catches a packet_at of 0, with which nothing is noted, before the vector is indexed.
  if (count < threads * kEach) return state.SkipWithError("the peer has not timed all packets");
  std::ranges::sort(peer.nanoseconds);
  state.counters["median_us"] = static_cast<double>(peer.nanoseconds[count / 2]) / 1e3;
  // With 8 threads there are 8000 sorted times: the median is at index 4000, this one at 7920.
  state.counters["p99_us"] = static_cast<double>(peer.nanoseconds[count * 99 / 100]) / 1e3;
}

}  // namespace link_rig
