// Frames in a connection's queue: how they are sent, and which ones are lost.
#include "derivuz/kyt_sdk/link/connection/send_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

// Returns a frame of this length. In most tests, the command is a letter.
std::vector<uint8_t> frame(uint32_t command, uint32_t length) {
  std::vector<uint8_t> bytes(length, static_cast<uint8_t>(command));
  auto& head = *new (bytes.data()) LightFrameHead;
  head.frame_len_ = length;
  new (&head.app_frame()) Comm_App_Frame(command, length - sizeof(head));
  return bytes;
}

std::string on_the_wire(std::vector<uint8_t> bytes) {
  reinterpret_cast<LightFrameHead*>(bytes.data())->turn_to_network();
  return {bytes.begin(), bytes.end()};
}

class SendQueueTest : public testing::Test {
 protected:
  bool append(const std::vector<uint8_t>& bytes) {
    return queue_.append(*reinterpret_cast<const LightFrameHead*>(bytes.data()), now_);
  }

  // Sends up to `most` bytes, as a socket would take them.
  std::string send(size_t most) {
    iovec parts[4];
    std::string sent;
    const int count = queue_.next_bytes(parts);
    for (int i = 0; i < count && sent.size() < most; ++i) {
      sent.append(static_cast<const char*>(parts[i].iov_base),
                  std::min(parts[i].iov_len, most - sent.size()));
    }
    queue_.remove_sent(sent.size());
    return sent;
  }

  // Returns a function that collects the letters of the lost frames.
  SendQueue::Lost note_lost(std::string* letters) {
    return [letters](const LightFrameHead& head) {
      *letters += static_cast<char>(head.app_frame().frame_command_);
    };
  }

  KytSdkBufMemPool pool_;
  SendQueue queue_{pool_};
  QOL_Time_Value now_{100};
};

TEST_F(SendQueueTest, SendsFramesInOrderWhateverTheSocketTakes) {
  for (const size_t most : {7u, 1000u, 70'000u, 1'000'000u}) {
    std::string expected, sent;
    for (char letter = 'a'; letter <= 'z'; ++letter) {
      const auto next = frame(letter, letter % 3 == 0 ? 60'000 : 110);
      ASSERT_TRUE(append(next));
      expected += on_the_wire(next);
    }
    while (!queue_.empty()) sent += send(most);
    EXPECT_TRUE(sent == expected) << most;
  }
}

TEST_F(SendQueueTest, SendsAFrameAgainThatWasCut) {
  const struct {
    size_t sent;
    std::string left;
  } kCases[] = {
      {0, "abcd"},    {1, "abcd"},   {99, "abcd"},  {100, "bcd"},   {101, "bcd"},  {200, "cd"},
      {65'199, "cd"}, {65'200, "d"}, {65'201, "d"}, {130'199, "d"}, {130'200, ""},
  };
  for (const auto& row : kCases) {
    SCOPED_TRACE(row.sent);
    std::map<char, std::string> frames;
    for (const auto& [letter, length] :
         {std::pair('a', 100), {'b', 100}, {'c', 65'000}, {'d', 65'000}}) {
      append(frame(letter, length));
      frames[letter] = on_the_wire(frame(letter, length));
    }
    EXPECT_EQ(queue_.buffers(), 2u);
    send(row.sent);
    // The next connection may also break, before it has sent anything.
    for (int i = 0; i < 2; ++i) queue_.return_to_frame_start();
    std::string expected;
    for (const char letter : row.left) expected += frames[letter];
    EXPECT_TRUE(send(SIZE_MAX) == expected);
    EXPECT_TRUE(queue_.empty());
  }
}

TEST_F(SendQueueTest, LosesFramesByTheirAge) {
  for (const char letter : {'a', 'b', 'c', 'd', 'e'}) {
    append(frame(letter, 100));
    now_ += QOL_Time_Value(6);
  }
  const struct {
    QOL_Time_Value older_than;
    const char* lost;
  } kCases[] = {{QOL_Time_Value(100), ""},
                {QOL_Time_Value(110), "ab"},
                {QOL_Time_Value(120), "cd"},
                {QOL_Time_Value(INT32_MAX), "e"}};
  for (const auto& row : kCases) {
    std::string lost;
    queue_.drop_older_than(row.older_than, note_lost(&lost));
    EXPECT_EQ(lost, row.lost);
  }
  EXPECT_TRUE(queue_.empty());
}

TEST_F(SendQueueTest, PutsNewFramesIntoAnOldBufferIfThereIsNoOther) {
  SendQueue other(pool_);
  const auto longest = frame('x', 65'000);
  while (other.append(*reinterpret_cast<const LightFrameHead*>(longest.data()), now_)) {
  }
  for (int i = 0; i < 3; ++i) {
    EXPECT_TRUE(append(frame('y', 100)));
    now_ += QOL_Time_Value(60);
  }
  EXPECT_EQ(queue_.buffers(), 2u);
}

TEST_F(SendQueueTest, KeepsPacketsOutOfTheRoomForPlayersWhoJoin) {
  while (append(frame(commands::kChannelData, 65'000))) {
  }
  EXPECT_TRUE(append(frame(commands::kAddUser, 100)));
  EXPECT_FALSE(append(frame(commands::kChannelData, 100))) << "though its buffer is nearly empty";
  EXPECT_TRUE(append(frame(commands::kAddUser, 65'000)));
}

TEST_F(SendQueueTest, LosesPacketsSoThatPlayersWhoLeaveComeThrough) {
  const auto packet = frame(commands::kChannelData, 30'000);
  const auto packets = [&] {
    for (int i = 0; i < 5; ++i) append(packet);
  };
  packets();
  append(frame(commands::kDeleteUser, 100));
  packets();
  append(frame(commands::kDeleteUser, 200));
  packets();
  send(100);

  int lost = 0;
  queue_.drop_perishable([&](const LightFrameHead& head) {
    EXPECT_EQ(+head.frame_len_, 30'000u);
    ++lost;
  });
  EXPECT_EQ(lost, 13) << "those in the first buffer stay";
  EXPECT_TRUE(send(SIZE_MAX) == (on_the_wire(packet) + on_the_wire(packet)).substr(100) +
                                    on_the_wire(frame(commands::kDeleteUser, 100)) +
                                    on_the_wire(frame(commands::kDeleteUser, 200)));
  EXPECT_TRUE(queue_.empty());
}

TEST_F(SendQueueTest, FillsItsLastBufferWithPlayersWhoJoinWhenThePoolIsUsedUp) {
  while (append(frame(commands::kAddUser, 65'000))) {
  }
  constexpr int kMoreFit = (KytSdkBufItem::kSize - 65'000) / 100;
  for (int i = 0; i < kMoreFit; ++i) EXPECT_TRUE(append(frame(commands::kAddUser, 100))) << i;
  EXPECT_FALSE(append(frame(commands::kAddUser, 100)));
}

}  // namespace
}  // namespace kyt_sdk_impl
