// Frames in a connection's queue: how they are sent, and which ones are lost with it.
#include "derivuz/kyt_sdk/link/connection/send_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {
namespace {

// A frame of this length, with a letter for its command.
std::vector<uint8_t> frame(char letter, uint32_t length) {
  std::vector<uint8_t> bytes(length, letter);
  auto& head = *new (bytes.data()) LightFrameHead;
  head.frame_len_ = length;
  new (&head.app_frame()) Comm_App_Frame(letter, length - sizeof(head));
  return bytes;
}

std::string on_the_wire(std::vector<uint8_t> bytes) {
  reinterpret_cast<LightFrameHead*>(bytes.data())->turn_to_network();
  return {bytes.begin(), bytes.end()};
}

class SendQueueTest : public testing::Test {
 protected:
  bool append(const std::vector<uint8_t>& bytes) {
    return queue_.append(*reinterpret_cast<const LightFrameHead*>(bytes.data()));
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

  std::string lost() {
    std::string letters;
    queue_.drop([&](const LightFrameHead& head) {
      letters += static_cast<char>(head.app_frame().frame_command_);
    });
    return letters;
  }

  KytSdkBufMemPool pool_;
  SendQueue queue_{pool_, kDataProxy};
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

TEST_F(SendQueueTest, LosesWhatWasNotSentWhole) {
  const struct {
    size_t sent;
    const char* lost;
  } kCases[] = {{0, "abcd"}, {99, "abcd"}, {100, "bcd"}, {101, "bcd"}, {200, "cd"}, {65'200, "d"}};
  for (const auto& row : kCases) {
    append(frame('a', 100));
    append(frame('b', 100));
    append(frame('c', 65'000));
    append(frame('d', 65'000));
    EXPECT_EQ(queue_.buffers(), 2u);
    send(row.sent);
    EXPECT_EQ(lost(), row.lost) << row.sent;
    EXPECT_TRUE(queue_.empty());
  }
}

TEST_F(SendQueueTest, TakesFramesAsLongAsThePoolHasBuffers) {
  int frames = 0;
  while (append(frame('x', 65'000))) ++frames;
  EXPECT_EQ(frames, 160);                // the other proxy's connections need some, too
  EXPECT_TRUE(append(frame('y', 500)));  // there is room behind the last one
  send(65'000);
  EXPECT_TRUE(append(frame('z', 65'000)));
}

}  // namespace
}  // namespace kyt_sdk_impl
