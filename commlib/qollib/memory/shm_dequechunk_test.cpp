/*
 * Tests the frame queue through its public calls, and also by reading and changing the block
 * beneath it. Ring keeps a block and its queue together and gives access to the stored positions
 * and bytes, so a test can place a frame across the ring's end or do damage as another process
 * could. Small rings make wrapping frequent, a plain std::deque serves as the model for random
 * operations, and the last test runs a pushing and a popping thread against each other.
 */
#include "commlib/qollib/memory/shm_dequechunk.h"

#include <gtest/gtest.h>

#include <cstring>
#include <deque>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "testing/log_lines.h"

namespace QOL_LIB {
namespace {

// The ring itself has 108 bytes, as 8 more always stay free. Many numbers below follow from that.
constexpr size_t kCapacity = 100;
constexpr size_t kNodeMax = 60;

// Builds a frame whose length counts its own four bytes. The string has at least 4 bytes, so that
// the length fits even when it is smaller than that.
std::string frame(uint32_t length, char fill = 'x') {
  std::string bytes(std::max<size_t>(length, sizeof(length)), fill);
  memcpy(bytes.data(), &length, sizeof(length));
  return bytes;
}

// A block of memory with a queue in it, and the queue's header for tests that damage it.
class Ring {
 public:
  // Dividing by 8 rounds down, hence the extra word: 148 bytes need 19 words, which is 152 bytes.
  // Words of uint64_t also give the alignment that initialize() demands.
  explicit Ring(size_t capacity = kCapacity, size_t max_node_len = kNodeMax)
      : block_(shm_dequechunk::alloc_size(capacity) / 8 + 1),
        queue_(shm_dequechunk::initialize(capacity, max_node_len, block_.data())) {}

  shm_dequechunk* operator->() { return queue_.get(); }
  bool push(const std::string& frame) { return queue_->push_back_frame(frame.data()); }
  std::string pop() {
    const auto frame = queue_->pop_front_alloc();
    return frame ? std::string(frame.get(), *reinterpret_cast<uint32_t*>(frame.get())) : "";
  }

  void* block() { return block_.data(); }
  // These indexes follow the order of the fields in the queue's Header: three sizes, the begin,
  // the end, then the ring. They must change along with it.
  uint64_t& begin() { return block_[3]; }
  uint64_t& end() { return block_[4]; }
  char* bytes() { return reinterpret_cast<char*>(&block_[5]); }

 private:
  // Must stay before queue_: members are initialized in this order, and the queue is built inside
  // the block.
  std::vector<uint64_t> block_;
  std::unique_ptr<shm_dequechunk> queue_;
};

// The header takes 40 bytes and the gap 8. A block of 47 bytes gives 0 rather than a subtraction
// that wraps.
TEST(Dequechunk, ABlockIsTheCapacityAndFortyEightBytes) {
  EXPECT_EQ(shm_dequechunk::alloc_size(1000), 1048u);
  EXPECT_EQ(shm_dequechunk::deque_size_of(1048), 1000u);
  EXPECT_EQ(shm_dequechunk::deque_size_of(47), 0u);
}

TEST(Dequechunk, RefusesABlockThatItCannotUse) {
  alignas(8) char block[128];
  EXPECT_EQ(shm_dequechunk::initialize(24, 20, block), nullptr);
  EXPECT_EQ(shm_dequechunk::initialize(25, 20, block + 4), nullptr);
  const auto smallest = shm_dequechunk::initialize(25, 20, block);
  ASSERT_NE(smallest, nullptr);
  EXPECT_EQ(smallest->free_bytes(), 25u);
}

TEST(Dequechunk, TakesExactlyTheFramesThatItCanGiveBack) {
  Ring ring;
  // A length of 4 would be a frame without content, and 61 is one above the limit. Passing only
  // the four bytes is enough, because push refuses these lengths before it copies anything.
  for (const uint32_t length : {0u, 4u, 61u, ~0u}) {
    EXPECT_FALSE(ring->push_back_frame(&length)) << length;
  }
  EXPECT_TRUE(ring->empty());

  EXPECT_TRUE(ring.push(frame(60)));
  // 60 of 100 bytes are in use, so 41 is one too many.
  EXPECT_FALSE(ring.push(frame(41)));
  EXPECT_TRUE(ring.push(frame(40)));  // every byte of the capacity
  EXPECT_TRUE(ring->full());
  EXPECT_EQ(ring->free_bytes(), 0u);
  EXPECT_EQ(ring.pop(), frame(60));
  EXPECT_EQ(ring.pop(), frame(40));
}

// The queue is asked for frames of 0x10000 bytes but cuts that to kLongestFrame, 0xFFFF. The
// capacity is ample, so lack of room can't be what refuses the first frame.
TEST(Dequechunk, TheLimitOnPushIsTheLimitOnPop) {
  Ring ring(200000, 0x10000);
  EXPECT_FALSE(ring.push(frame(0x10000)));
  EXPECT_TRUE(ring.push(frame(0xFFFF)));
  EXPECT_EQ(ring.pop(), frame(0xFFFF));
}

TEST(Dequechunk, NoByteOfAFrameSurvivesAClearOrANewQueue) {
  Ring ring;
  const auto bytes = [&] { return std::string(ring.bytes(), kCapacity + 8); };
  const std::string zeros(kCapacity + 8, '\0');

  ASSERT_TRUE(ring.push(frame(60)));
  shm_dequechunk::free_frame_buffer(ring->pop_front_alloc().release());
  // Both positions are at 60, so 48 bytes go to the end of the ring and 12 to its start.
  ASSERT_TRUE(ring.push(frame(60)));  // around the ring's end
  ring->clear();
  EXPECT_TRUE(ring->empty());
  EXPECT_EQ(bytes(), zeros);

  ASSERT_TRUE(ring.push(frame(60)));
  // Without `restore`, a new queue in the same block wipes what was there.
  ASSERT_NE(shm_dequechunk::initialize(kCapacity, kNodeMax, ring.block()), nullptr);
  EXPECT_EQ(bytes(), zeros);
}

TEST(Dequechunk, AFrameMayEndWhereTheRingEnds) {
  Ring ring;
  ring.push(frame(58));
  ring.pop();
  // It starts at 58 and ends at 58 + 50 = 108, exactly the ring's size. The end is stored as 0,
  // while the begin becomes 108 after the pop. Both must count as the same place.
  ring.push(frame(50));  // the ring has 108 bytes
  EXPECT_EQ(ring.end(), 0u);
  EXPECT_EQ(ring.pop(), frame(50));
  EXPECT_EQ(ring.begin(), 108u);  // which means 0
  EXPECT_TRUE(ring->empty());
  ring.push(frame(9, 'y'));
  EXPECT_EQ(ring.pop(), frame(9, 'y'));
}

// Does the same with random frames in the queue and in a plain std::deque. The ring is so small
// that its end splits frames at each of their bytes, also within the length.
TEST(Dequechunk, KeepsFramesWholeAndInOrder) {
  Ring ring;
  std::deque<std::string> expected;
  // The fixed seed gives the same steps in every run, so a failure can be repeated.
  std::mt19937 random(1);
  char buffer[kNodeMax];
  for (int step = 0; step < 20000; ++step) {
    // Lengths run from 5, the shortest that push takes, to 60, the longest.
    const std::string next = frame(5 + random() % 56, static_cast<char>('a' + step % 26));
    if (ring.push(next)) expected.push_back(next);
    // Pushes are tried about twice as often as frames are taken out, so the queue also runs full
    // and has to refuse some.
    if (random() % 2 || expected.empty()) continue;

    const std::string& oldest = expected.front();
    ASSERT_EQ(ring->front_frame_len(), oldest.size());
    const void* in_place = nullptr;
    ASSERT_TRUE(ring->front_frame(&in_place));
    // Compared at once, since the pointer is good only until the next call that reads from the
    // queue.
    ASSERT_EQ(memcmp(in_place, oldest.data(), oldest.size()), 0);
    ASSERT_TRUE(ring->read_front(buffer));
    ASSERT_EQ(memcmp(buffer, oldest.data(), oldest.size()), 0);
    // Otherwise the bytes left by read_front() would hide a pop_front() that copies nothing.
    memset(buffer, 0, sizeof(buffer));
    if (random() % 2) {
      ASSERT_TRUE(ring->pop_front(buffer));
      ASSERT_EQ(memcmp(buffer, oldest.data(), oldest.size()), 0);
    } else {
      ASSERT_TRUE(ring->discard_front());
    }
    expected.pop_front();
    ASSERT_EQ(ring->empty(), expected.empty());
  }
}

TEST(Dequechunk, ASecondUserGoesOnWhereTheFirstStopped) {
  Ring ring;
  ring.push(frame(20, 'a'));
  ring.push(frame(30, 'b'));
  ring.pop();

  const auto attach = [&](size_t capacity, size_t max_node_len) {
    return shm_dequechunk::initialize(capacity, max_node_len, ring.block(), true);
  };
  // Capacity and longest frame must both match the header. A refused attempt leaves the block as
  // it was, so the third one still finds the frame.
  EXPECT_EQ(attach(kCapacity - 1, kNodeMax), nullptr);
  EXPECT_EQ(attach(kCapacity, kNodeMax + 1), nullptr);
  const auto second = attach(kCapacity, kNodeMax);
  ASSERT_NE(second, nullptr);
  char buffer[kNodeMax];
  EXPECT_TRUE(second->pop_front(buffer));
  EXPECT_EQ(std::string(buffer, 30), frame(30, 'b'));
  // The first object sees the second one's pop, because the positions are in the block and not in
  // the objects.
  EXPECT_TRUE(ring->empty());
}

struct Damage {
  const char* what;
  void (*damage)(Ring&);
  const char* line;
};

// Changes the oldest frame only while that frame starts at the ring's first byte, as it does in a
// fresh ring.
void set_length(Ring& ring, uint32_t length) { memcpy(ring.bytes(), &length, sizeof(length)); }

// Each row meets frames of 20 and 30 bytes, so begin is 0 and end is 50. Length 51 is allowed for
// a frame but exceeds the bytes in use. Begin 109 is the first impossible one, as 108 means 0.
// With begin 51 and end 50, 50 + 108 - 51 = 107 bytes would be in use, more than the capacity of
// 100.
const Damage kDamages[] = {
    {"no length", [](Ring& ring) { set_length(ring, 0); }, "tmplen:0"},
    {"a length that holds nothing", [](Ring& ring) { set_length(ring, 4); }, "tmplen:4"},
    {"longer than what is in use", [](Ring& ring) { set_length(ring, 51); }, "tmplen too long:51"},
    {"longer than any frame", [](Ring& ring) { set_length(ring, 61); }, "tmplen too long:61"},
    {"a length near 2^32", [](Ring& ring) { set_length(ring, ~0u); }, "tmplen too long:4294967295"},
    {"a begin past the ring", [](Ring& ring) { ring.begin() = 109; },
     "1 deque_begin_:109 size_of_deque_:108"},
    {"an end past the ring", [](Ring& ring) { ring.end() = ~0ull; },
     "1 deque_begin_:0 size_of_deque_:108"},
    {"more in use than fits", [](Ring& ring) { ring.begin() = ring.end() + 1; },
     "1 deque_begin_:51 size_of_deque_:108"},
};

TEST(Dequechunk, EmptiesADamagedQueueAndGoesOn) {
  for (const Damage& row : kDamages) {
    SCOPED_TRACE(row.what);
    LogLines log;
    Ring ring;
    ring.push(frame(20));
    ring.push(frame(30));
    row.damage(ring);

    char buffer[kNodeMax];
    EXPECT_FALSE(ring->pop_front(buffer));
    // Exactly one line: the first check that fails drops the frames and ends the call.
    EXPECT_EQ(log.lines(),
              std::vector<std::string>{
                  std::string("4 [TAG:][QOL_LIB::shm_dequechunk::pop_front] ") + row.line});
    EXPECT_TRUE(ring->empty());
    // The longest frame must fit again, which shows that both positions were repaired.
    EXPECT_TRUE(ring.push(frame(60)));
    EXPECT_EQ(ring.pop(), frame(60));
  }
}

// Push does not repair positions, it only refuses; dropping the frames is left to the side that
// pops. Free space counts as 0 meanwhile.
TEST(Dequechunk, NeitherPushesNorAttachesWithImpossiblePositions) {
  for (const uint64_t position : {uint64_t{109}, ~uint64_t{0}}) {
    Ring ring;
    ring.begin() = position;
    EXPECT_FALSE(ring.push(frame(20)));
    EXPECT_EQ(ring->free_bytes(), 0u);
    EXPECT_EQ(shm_dequechunk::initialize(kCapacity, kNodeMax, ring.block(), true), nullptr);
  }
}

TEST(Dequechunk, BelongsToOneThreadWhenAskedTo) {
  std::vector<uint64_t> block(shm_dequechunk::alloc_size(kCapacity) / 8 + 1);
  const auto queue =
      shm_dequechunk::initialize(kCapacity, kNodeMax, block.data(), false, /*single_thread=*/true);
  EXPECT_TRUE(queue->push_back_frame(frame(20).data()));
  std::thread([&] {
    EXPECT_FALSE(queue->push_back_frame(frame(20).data()));
    EXPECT_FALSE(queue->discard_front());
  }).join();
  // The frame is still there, so the other thread's discard really did nothing.
  EXPECT_TRUE(queue->discard_front());
}

TEST(Dequechunk, OneThreadPushesWhileAnotherPops) {
  constexpr uint32_t kFrames = 100000;
  struct Numbered {
    uint32_t length;
    uint32_t number;
    // Makes the struct 60 bytes, the longest frame of this ring, so the popping side can use it as
    // its buffer.
    char rest[52];
  };
  // In a smaller ring, the threads would have to wait for each other after every few frames. That
  // takes long on a busy machine.
  Ring ring(10000);
  std::thread producer([&] {
    Numbered next{};
    for (next.number = 0; next.number < kFrames; ++next.number) {
      // From 8, just the two numbers, to 60, the whole struct. The changing lengths move the place
      // where the ring's end cuts a frame.
      next.length = 8 + next.number % 53;
      memset(next.rest, static_cast<char>(next.number), sizeof(next.rest));
      while (!ring->push_back_frame(&next)) std::this_thread::yield();
    }
  });
  Numbered frame;
  for (uint32_t number = 0; number < kFrames; ++number) {
    while (!ring->pop_front(&frame)) std::this_thread::yield();
    // A lost, repeated or reordered frame shows here, and a torn one in the bytes below.
    ASSERT_EQ(frame.number, number);
    ASSERT_EQ(frame.length, 8 + number % 53);
    // Only the bytes that belong to this frame are compared. Those after them may be left from a
    // longer one before it.
    for (uint32_t i = 0; i < frame.length - 8; ++i) {
      ASSERT_EQ(frame.rest[i], static_cast<char>(number));
    }
  }
  producer.join();
}

}  // namespace
}  // namespace QOL_LIB
