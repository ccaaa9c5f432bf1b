// Tests several parts of qollib together: one thread passes frames through a ring to the thread of
// a reactor, which exchanges them with TCP servers. Only one of the servers works.

#include <gtest/gtest.h>

#include <cerrno>
#include <cstring>
#include <string>
#include <thread>
#include <vector>

#include "commlib/qollib/memory/shm_dequechunk.h"
#include "commlib/qollib/net/select_reactor.h"
#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/thread/thread_task.h"
#include "testing/network/loopback_tcp.h"
#include "testing/process/held_descriptors.h"

namespace {

using QOL_LIB::shm_dequechunk;

// Makes a frame as the ring takes it: it begins with its length.
std::string make_frame(int number) {
  // The length counts its own four bytes, too: "frame 7" has 7 characters, so its frame has the
  // length 11.
  std::string frame(sizeof(uint32_t), 0);
  frame += "frame " + std::to_string(number);
  const auto length = static_cast<uint32_t>(frame.size());
  memcpy(frame.data(), &length, sizeof(length));
  return frame;
}

// Sends frames as soon as it is connected, and keeps what comes back.
class Link : public QOL_Event_Handler {
 public:
  Link(QOL_Reactor* reactor, const QOL_Sockaddr_In& remote) : QOL_Event_Handler(reactor) {
    QOL_Tcp_Connector().connect(&socket_, remote, true);
    // Registering comes after the connect call, since the reactor files the handler under its
    // socket number, which must not change from then on.
    reactor->register_handler(this, CONNECT_MASK);
  }

  // Frames that arrive before the connection stands are kept in unsent_ until handle_output()
  // flushes them. The reactor sees only the results of functions it calls itself, so a failed
  // flush has to close the link here.
  void send(const char* frame, size_t length) {
    unsent_.append(frame, length);
    if (is_connected_ && flush() < 0) handle_close();
  }

  int get_handle() override { return socket_.get_handle(); }
  // The first call reports the connect. The reactor has cancelled CONNECT_MASK by then, so the
  // link must ask for READ_MASK or it would hear nothing more.
  int handle_output() override {
    is_connected_ = true;
    reactor()->schedule_wakeup(this, READ_MASK);
    return flush();
  }
  // A failed connect ends up here as well: recv() then gives the error, and -1 makes the reactor
  // close the link.
  int handle_input() override {
    char bytes[4096];
    const ssize_t count = socket_.recv(bytes, sizeof(bytes));
    if (count <= 0) return -1;
    received.append(bytes, static_cast<size_t>(count));
    return 0;
  }
  int handle_close() override {
    ++closed;
    // This must come before the socket is closed, because the reactor finds the handler by its
    // socket number.
    QOL_Event_Handler::handle_close();
    socket_.close();
    return 0;
  }

  std::string received;
  int closed = 0;

 private:
  // Sends as much as the socket takes and keeps the rest; a full socket counts as 0 bytes sent.
  // WRITE_MASK is set only while bytes are left over: otherwise a writable socket would end the
  // reactor's waits with nothing to send.
  int flush() {
    const ssize_t count = socket_.send(unsent_.data(), unsent_.size());
    if (count < 0 && errno != QOL_OS::kSocketWouldBlock) return -1;
    unsent_.erase(0, count < 0 ? 0 : static_cast<size_t>(count));
    return unsent_.empty() ? reactor()->cancel_wakeup(this, WRITE_MASK)
                           : reactor()->schedule_wakeup(this, WRITE_MASK);
  }

  LoopbackSocket socket_;
  bool is_connected_ = false;
  std::string unsent_;
};

TEST(FrameExchange, OneGoodServerAmongBadOnes) {
  const HeldDescriptors held(2000);
  LoopbackListener echoing, resetting;
  LoopbackAddress refusing;
  SilentAddress silent;

  QOL_Select_Reactor reactor;
  Link good(&reactor, echoing.address()), reset(&reactor, resetting.address()),
      refused(&reactor, refusing.address()), unanswered(&reactor, silent.address());

  constexpr int kFrames = 20000;
  std::string produced;
  // All frames together have 288890 bytes, more than 17 times kRoom.
  for (int i = 0; i < kFrames; ++i) produced += make_frame(i);

  constexpr size_t kRoom = 16 << 10;  // so small that the producer sometimes has to wait
  // The + 1 makes up for the remainder that the division drops.
  std::vector<uint64_t> block(shm_dequechunk::alloc_size(kRoom) / sizeof(uint64_t) + 1);
  const auto ring = shm_dequechunk::initialize(kRoom, 1024, block.data());

  Qol_Thread_Task exchange;
  exchange.start_thread([&] {
    const auto finished = [&] {
      // The unanswered link is left out, since its connect has no outcome to wait for.
      return good.received.size() >= produced.size() && reset.closed && refused.closed;
    };
    // handle_events() must always end before its time-out: by an interrupt or for a ready socket.
    QOL_Time_Value timeout(10);
    while (!finished() && timeout.is_positive()) {
      timeout.set(10, 0);
      int ready_count;
      reactor.handle_events(&timeout, &ready_count);
      // The longest frame has 15 bytes: 4 for the length and 11 for "frame 19999".
      char frame[1024];
      // One wake-up may stand for several frames, so the ring is emptied before the next wait.
      while (const uint32_t length = ring->front_frame_len()) {
        ring->pop_front(frame);
        for (Link* link : {&good, &reset, &refused, &unanswered}) {
          // Sending on a closed link would fail and count a second close.
          if (!link->closed) link->send(frame, length);
        }
      }
    }
  });
  std::thread producer([&] {
    for (int i = 0; i < kFrames; ++i) {
      while (!ring->push_back_frame(make_frame(i).data())) std::this_thread::yield();
      // The frame must be in the ring before the interrupt. The other way round, the reactor's
      // thread could wake up, find nothing and wait again.
      reactor.interrupt();
    }
  });

  resetting.accept().reset();
  LoopbackSocket peer = echoing.accept();
  char bytes[1000];
  // TCP keeps no borders between frames, so the echo counts bytes, and a block of 1000 may end in
  // the middle of a frame.
  for (size_t echoed = 0; echoed < produced.size();) {
    const ssize_t count = peer.recv(bytes, sizeof(bytes));
    if (count <= 0 || peer.send_n(bytes, static_cast<size_t>(count)) != count) break;
    echoed += static_cast<size_t>(count);
  }
  producer.join();
  exchange.join_thread();

  // The links are used by the exchange thread while it runs, so they are read only after it has
  // been joined.
  EXPECT_TRUE(good.received == produced) << "all frames must come back, in order";
  EXPECT_EQ(good.closed, 0);
  EXPECT_EQ(reset.closed, 1);
  EXPECT_EQ(refused.closed, 1);
  EXPECT_EQ(unanswered.closed, 0);
  EXPECT_EQ(unanswered.received, "");
}

}  // namespace
