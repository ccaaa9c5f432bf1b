/*
 * Checks the pipe first from one thread, with frames whose room can be counted by hand, then with
 * senders that push while the pipe is opened anew or closed. The fixture holds one pipe and one
 * buffer, and its helpers turn frames into strings, so that a comparison covers length and content
 * at once. Crowd supplies the concurrent senders, and marks its frames so that the reader can tell
 * what should come next.
 */
#include "derivuz/kyt_sdk/link/pipe/pipe.h"

#include <gtest/gtest.h>

#include <deque>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "derivuz/kyt_sdk/link/testing/pipe_frame.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

class Pipe : public testing::Test {
 protected:
  bool push(const std::string& frame) { return pipe_.push(frame.data()); }
  // An empty string can't be mistaken for a frame, since a frame has at least 5 bytes.
  std::string pop() { return pipe_.pop(buffer_.data()) ? copy_of_frame(buffer_.data()) : ""; }
  // Has no time limit: without a sender that gets a frame through, it never returns.
  std::string wait_for_frame() {
    std::string frame;
    while ((frame = pop()).empty()) std::this_thread::yield();
    return frame;
  }

  KYT_SDK_Thread_Bus_Pipe pipe_;
  std::vector<char> buffer_ = std::vector<char>(kLongestFrame);
};

TEST_F(Pipe, TakesWhatCanBeAFrameAndHasRoom) {
  // The limits on both sides: 4 bytes are a length with nothing behind it, 100 bytes fill the ring
  // exactly, and 101 need 104. 0xFFFF is the longest frame, so one byte more is refused although
  // the ring has room.
  const struct {
    size_t size;
    uint32_t length;
    bool taken;
  } kCases[] = {
      {100, 0, false},           {100, 4, false},          {100, 5, true},
      {100, 100, true},          {100, 101, false},        {1 << 20, 0xFFFF, true},
      {1 << 20, 0x10000, false}, {100, UINT32_MAX, false},
  };
  for (const auto& c : kCases) {
    // Without this, open() would carry the frame of the case before into the new ring.
    pipe_.close();
    ASSERT_TRUE(pipe_.open(c.size));
    ksb::store(buffer_.data(), c.length);
    EXPECT_EQ(pipe_.push(buffer_.data()), c.taken) << c.length;
    EXPECT_EQ(pipe_.empty(), !c.taken) << c.length;
  }
  EXPECT_FALSE(pipe_.open(4));
}

// The first frame takes 20 of 100 bytes, which leaves 80. Leaving 50 free makes 30 of them usable.
// Leaving 90 free gives 0, not a difference that wraps around below zero.
TEST_F(Pipe, LogsTheRoomThatTheRefusedFrameCouldUse) {
  ASSERT_TRUE(pipe_.open(100));
  ASSERT_TRUE(push(pipe_frame(20)));
  const struct {
    size_t leave_free;
    const char* line;
  } kCases[] = {{0, "free size: 80, node size: 90"},
                {50, "free size: 30, node size: 90"},
                {90, "free size: 0, node size: 90"}};
  HandMovedClock clock;
  for (const auto& [leave_free, line] : kCases) {
    clock.advance(std::chrono::seconds(6));  // the line comes once in five seconds
    const LogLines log(QOL_LIB::kLogError);
    EXPECT_FALSE(pipe_.push(pipe_frame(90).data(), leave_free));
    EXPECT_TRUE(log.text().find(line) != std::string::npos) << log.text();
  }
}

// The generator has its default seed, so each run makes the same choices. Frames of 5 to 204 bytes
// in a ring of 500 cross its end again and again, at changing offsets.
TEST_F(Pipe, DoesWhatAPlainQueueDoesRoundAfterRound) {
  constexpr size_t kSize = 500;
  ASSERT_TRUE(pipe_.open(kSize));
  std::deque<std::string> queue;
  size_t used = 0;
  std::mt19937 random;
  for (int i = 0; i < 20'000; ++i) {
    if (random() % 2) {
      const std::string frame = pipe_frame(5 + random() % 200, static_cast<char>(i));
      const size_t room = FrameRing::room_for(frame.size());
      // The queue counts rounded room, as the pipe does: a frame of 5 bytes uses 8.
      ASSERT_EQ(push(frame), used + room <= kSize);
      if (used + room > kSize) continue;
      queue.push_back(frame);
      used += room;
    } else if (queue.empty()) {
      ASSERT_EQ(pop(), "");
    } else {
      ASSERT_EQ(pop(), queue.front());
      used -= FrameRing::room_for(queue.front().size());
      queue.pop_front();
    }
  }
}

TEST_F(Pipe, IsDrainedAsFarAsTheTakerLikes) {
  const struct {
    size_t most;
    // 0 is the fill of none of the four frames, so nothing is refused.
    char refused;
    std::string taken, left;
  } kCases[] = {
      {9, 0, "abcd", ""},
      {3, 0, "abc", "d"},
      {9, 'c', "ab", "cd"},
      {9, 'a', "", "abcd"},
  };
  ASSERT_TRUE(pipe_.open(100));
  for (const auto& c : kCases) {
    // Four frames of 24 bytes each take 96 of 100, so each case must leave the pipe empty for the
    // next one.
    for (const char fill : {'a', 'b', 'c', 'd'}) ASSERT_TRUE(push(pipe_frame(23, fill)));
    std::string taken, left;
    const size_t count = pipe_.drain(c.most, [&](const void* frame) {
      const char fill = copy_of_frame(frame).back();
      if (fill != c.refused) taken += fill;
      return fill != c.refused;
    });
    while (!pipe_.empty()) left += pop().back();
    EXPECT_EQ(taken, c.taken);
    EXPECT_EQ(count, taken.size());
    EXPECT_EQ(left, c.left);
  }
}

TEST_F(Pipe, KeepsTheOldestFramesThatFitWhenItIsOpenedAnew) {
  ASSERT_TRUE(pipe_.open(100));
  for (const char fill : {'a', 'b', 'c', 'd'}) ASSERT_TRUE(push(pipe_frame(23, fill)));
  EXPECT_EQ(pop(), pipe_frame(23, 'a'));
  ASSERT_TRUE(pipe_.open(200));
  ASSERT_TRUE(push(pipe_frame(23, 'e')));
  // Four frames wait here, b to e. The ring of 50 is rounded up to 52 bytes: b and c take 48, and
  // d and e are dropped. The 4 bytes left are too few for f.
  ASSERT_TRUE(pipe_.open(50));
  EXPECT_FALSE(push(pipe_frame(23, 'f')));
  for (const char fill : {'b', 'c'}) EXPECT_EQ(pop(), pipe_frame(23, fill));
  EXPECT_EQ(pop(), "");
  EXPECT_TRUE(pipe_.empty());
}

// The frames need 1,200,000 bytes in all, far less than the pipe has. So a refusal could only come
// from the reopening.
TEST_F(Pipe, RefusesNothingWhileItIsOpenedAnew) {
  constexpr int kFrames = 50'000;
  ASSERT_TRUE(pipe_.open(5'000'000));
  int refused = 0;
  std::thread sender([&] {
    for (int i = 0; i < kFrames; ++i) refused += !push(pipe_frame(23));
  });
  for (size_t i = 1; i <= 100; ++i) EXPECT_TRUE(pipe_.open(5'000'000 + i));
  sender.join();
  EXPECT_EQ(refused, 0);
  // Asks for more than was sent, so that a doubled frame would show in the count as well as a lost
  // one.
  EXPECT_EQ(pipe_.drain(2 * kFrames, [](const void*) { return true; }), kFrames);
}

// Eight threads that push frames as long as the object lives. The length of a frame and its last
// bytes tell which thread has sent it, and a number in it counts the frames of this thread.
class Crowd {
 public:
  static constexpr uint32_t kSenders = 8;

  // The pipe must outlive the crowd, since the threads keep a reference to it.
  explicit Crowd(KYT_SDK_Thread_Bus_Pipe& pipe) {
    for (uint32_t sender = 0; sender < kSenders; ++sender) {
      threads_.emplace_back([&pipe, sender](std::stop_token stop) {
        for (uint32_t number = 0; !stop.stop_requested();) {
          // The number moves on only after a success. A refused frame is tried again with the same
          // number, so the pipe gets each sender's numbers without gaps.
          if (pipe.push(frame(sender, number).data())) {
            ++number;
          } else {
            std::this_thread::yield();
          }
        }
      });
    }
  }

  static std::string frame(uint32_t sender, uint32_t number) {
    // Lengths run from 9 to 548. Even the shortest has a byte for the sender behind the 8 bytes of
    // length and number.
    std::string bytes = pipe_frame(9 + sender * 77, static_cast<char>(sender));
    ksb::store(bytes.data() + sizeof(uint32_t), number);
    return bytes;
  }
  static uint32_t sender_of(const std::string& frame) { return static_cast<uint8_t>(frame.back()); }
  static uint32_t number_of(const std::string& frame) {
    return ksb::load<uint32_t>(frame.data() + sizeof(uint32_t));
  }

 private:
  // Destroying a jthread asks it to stop and joins it, so the senders also end when an assertion
  // leaves the test early.
  std::vector<std::jthread> threads_;
};

TEST_F(Pipe, GivesTheFramesOfACrowdWholeOnceAndInOrder) {
  ASSERT_TRUE(pipe_.open(50'000));
  const Crowd crowd(pipe_);
  std::vector<uint32_t> next(Crowd::kSenders);
  for (int i = 0; i < 50'000; ++i) {
    if (i % 100 == 0) {
      // The new ring is never smaller than the old one, so the waiting frames fit and the numbers
      // stay without gaps.
      ASSERT_TRUE(pipe_.open(50'000 + i));  // the pipe also grows meanwhile
    }
    const std::string frame = wait_for_frame();
    const uint32_t sender = Crowd::sender_of(frame);
    // A lost, doubled or overtaken frame has the wrong number, and a torn one differs in its
    // bytes.
    ASSERT_EQ(frame, Crowd::frame(sender, next.at(sender)++));
  }
}

TEST_F(Pipe, MayBeClosedAndOpenedAnewUnderACrowd) {
  // The senders start while the pipe is still closed; their pushes are refused until the first
  // open().
  const Crowd crowd(pipe_);
  for (size_t round = 0; round < 300; ++round) {
    if (round % 3 == 0) pipe_.close();
    ASSERT_TRUE(pipe_.open(200'000 + round));
    for (int i = 0; i < 10; ++i) {
      const std::string frame = wait_for_frame();
      // close() drops waiting frames, so numbers may jump here. The frame is therefore built again
      // from its own number, which checks only that it is whole.
      ASSERT_EQ(frame, Crowd::frame(Crowd::sender_of(frame), Crowd::number_of(frame)));
    }
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
