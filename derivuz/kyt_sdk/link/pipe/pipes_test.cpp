/*
 * Checks the pipes by pushing zero-filled frames of a chosen length and command, and then
 * counting, popping or draining what went in. The fixture leaves the pipes closed: a test that
 * wants its own sizes calls configure() first, and init() or reload() then puts them in force. No
 * I/O thread is started, so a full pipe stays full until the test itself empties it. The
 * configuration and the library's running state outlive a test, so they are put back at the end.
 */
#include "derivuz/kyt_sdk/link/pipe/pipes.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"
#include "derivuz/kyt_sdk/link/testing/pipe_frame.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

// All fields but the length and the command are zero. A frame with a zero target service goes into
// the data proxy's send pipe.
std::string light_frame(uint32_t length, uint32_t command = 0) {
  std::string bytes = pipe_frame(length, '\0');
  reinterpret_cast<LightFrameHead*>(bytes.data())->app_frame().frame_command_ = command;
  return bytes;
}

class Pipes : public testing::Test {
 protected:
  // Members are initialized before this body runs, so default_ already holds the configuration
  // that was in force before configure() replaces it.
  Pipes() : buffer_(kLongestFrame) { configure(0, 0, 0); }
  ~Pipes() override { set_config(std::make_shared<Config>(*default_)); }

  // Starts from default_ each time, so sizes from an earlier call don't linger. Open pipes keep
  // their size until init() or reload().
  void configure(uint32_t receive, uint32_t send, uint32_t anticheat) {
    auto next = std::make_shared<Config>(*default_);
    next->base_config_.socket_bus_recv_buf_size_ = receive;
    next->base_config_.socket_bus_send_buf_size_ = send;
    next->base_config_.anti_cheat_bus_recv_buf_size_ = anticheat;
    set_config(next);
  }

  // How many frames of 1000 bytes go in before one is refused.
  int count_until_full(uint32_t command = 0) {
    // Nothing is drained here, so a second call with another command counts only the room that the
    // first one left.
    const std::string frame = light_frame(1000, command);
    int count = 0;
    int32_t result = 0;
    while ((result = pipes_.push_send_bus(frame.data())) == 0) ++count;
    EXPECT_EQ(result, kSendPipeFull);
    return count;
  }

  // The oldest frame in the send pipe.
  std::string sent() {
    std::string oldest;
    // The limit of 1 holds for each proxy, so this suits tests with a frame in only one send pipe.
    // Returning true removes the frame; if the pipes are closed or empty, the text stays empty.
    pipes_.drain_send_bus(1, [&](const void* frame) {
      oldest = copy_of_frame(frame);
      return true;
    });
    return oldest;
  }

  const std::shared_ptr<const Config> default_ = config();
  KytSdkBusMgr pipes_;
  std::vector<char> buffer_;
};

TEST_F(Pipes, AnswerOnlyWhileTheyAreOpen) {
  EXPECT_EQ(pipes_.push_send_bus(light_frame(100).data()), -1);
  EXPECT_EQ(pipes_.pop_recv_bus(buffer_.data()), -1);
  EXPECT_EQ(sent(), "");

  ASSERT_EQ(pipes_.init(), 0);
  EXPECT_EQ(pipes_.push_send_bus(nullptr), kBadArgument);
  EXPECT_EQ(pipes_.pop_recv_bus(nullptr), kBadArgument);
  // The null frame refused above must not have left anything in the pipe.
  EXPECT_EQ(sent(), "");
  EXPECT_EQ(pipes_.pop_recv_bus(buffer_.data()), kReceivePipeEmpty);
  EXPECT_EQ(pipes_.drain_anticheat_recv_bus(1, [](const void*) { return true; }),
            kReceivePipeEmpty);

  EXPECT_EQ(pipes_.fini(), 0);
  EXPECT_EQ(pipes_.push_recv_bus(light_frame(100).data()), -1);
}

TEST_F(Pipes, KeepApart) {
  ASSERT_EQ(pipes_.init(), 0);
  // The three lengths differ, so a frame that came out of the wrong pipe would be noticed.
  EXPECT_EQ(pipes_.push_send_bus(light_frame(101).data()), 0);
  EXPECT_EQ(pipes_.push_recv_bus(light_frame(102).data()), 0);
  EXPECT_EQ(pipes_.push_anticheat_recv_bus(pipe_frame(103).data()), 0);
  EXPECT_EQ(sent(), light_frame(101));
  const auto expect_103 = [](const void* frame) {
    EXPECT_EQ(copy_of_frame(frame), pipe_frame(103));
    return true;
  };
  EXPECT_EQ(pipes_.drain_anticheat_recv_bus(SIZE_MAX, expect_103), 0);
  EXPECT_EQ(pipes_.pop_recv_bus(buffer_.data()), 0);
  EXPECT_EQ(std::string(buffer_.data(), 102), light_frame(102));
}

TEST_F(Pipes, GiveBackWhateverTheyTook) {
  ASSERT_EQ(pipes_.init(), 0);
  ASSERT_EQ(pipes_.push_recv_bus(light_frame(100).data()), 0);
  // One byte more than the longest frame is refused even though the pipe has room, since a
  // reader's buffer of kLongestFrame bytes couldn't hold it. The refusal must not disturb the
  // frames before and after it.
  EXPECT_EQ(pipes_.push_recv_bus(light_frame(0x10000).data()), kReceivePipeFull);
  EXPECT_EQ(pipes_.push_recv_bus(light_frame(0xFFFF).data()), 0);
  EXPECT_EQ(pipes_.pop_recv_bus(buffer_.data()), 0);
  EXPECT_EQ(pipes_.pop_recv_bus(buffer_.data()), 0);
  EXPECT_EQ(std::string(buffer_.data(), buffer_.size()), light_frame(0xFFFF));
}

TEST_F(Pipes, AreAsLargeAsConfigured) {
  configure(0, 10500, 0);
  ASSERT_EQ(pipes_.init(), 0);
  // Ten frames use 10000 of the 10500 bytes; an eleventh would need 11000.
  EXPECT_EQ(count_until_full(), 10);
  // Sizes that are too small or too large give way to 0x500000, which is 5242880 bytes, or 5242
  // whole frames.
  for (const uint32_t size : {0u, 5u, 99u, 0x600000u, 0x500000u}) {
    configure(0, size, 0);
    pipes_.fini();
    ASSERT_EQ(pipes_.init(), 0);
    EXPECT_EQ(count_until_full(), 0x500000 / 1000) << size;
  }
}

TEST_F(Pipes, LeaveAQuarterOfTheirRoomToWhatDoesNotPerish) {
  constexpr int kAll = 0x500000 / 1000;
  const struct {
    const char* what;
    uint32_t command;
  } kPerishable[] = {
      {"a client's packet", commands::kAntiData},
      {"a packet through the game's channel", commands::kChannelData},
      {"data for a client", commands::kDataForClient},
      {"more data for a client", commands::kMoreDataForClient},
      {"whether a client got its data", commands::kDataToClientAck},
      {"a player is still here", commands::kTickUser},
      {"a text", commands::kTextRequest},
      {"a text's verdict", commands::kTextReply},
      {"several texts", commands::kMultiTextRequest},
      {"the verdicts of several texts", commands::kMultiTextReply},
  };
  for (const auto& frame : kPerishable) {
    SCOPED_TRACE(frame.what);
    ASSERT_EQ(pipes_.init(), 0);
    // Perishable frames stop at about 3931 of 5242 frames. The pipe isn't emptied in between, so
    // the next line finds the last quarter, about 1310 frames, still open to players who join.
    EXPECT_NEAR(count_until_full(frame.command), kAll * 3 / 4, 20);
    EXPECT_NEAR(count_until_full(commands::kAddUser), kAll / 4, 20);
    pipes_.fini();
  }

  ASSERT_EQ(pipes_.init(), 0);
  // Log records stop even earlier, at about half. The packets that follow get only the quarter
  // between there and their own limit, so the limit counts all that is in the pipe, not just
  // frames of the same kind.
  EXPECT_NEAR(count_until_full(commands::kLogRecord), kAll / 2, 40) << "bills and lines of the log";
  EXPECT_NEAR(count_until_full(commands::kAntiData), kAll / 4, 40);

  while (pipes_.push_recv_bus(light_frame(1000, commands::kTextReply).data()) == 0) continue;
  EXPECT_EQ(pipes_.push_recv_bus(light_frame(60'000, commands::kPunishClient).data()), 0);
}

// Frames begin at whole words, so a pipe can hold a little more than its size says.
TEST_F(Pipes, HaveNoOtherFrameInTheWayOfPlayersWhoJoin) {
  configure(0, 9997, 0);
  ASSERT_EQ(pipes_.init(), 0);
  // Ten frames take 10000 bytes, 3 more than the configured size. Room worked out as size minus
  // use would be negative here, and is_in_the_way() must still answer correctly.
  EXPECT_EQ(count_until_full(commands::kAddUser), 10);
  pipes_.drain_send_bus(1, [&](const void* frame) {
    EXPECT_FALSE(pipes_.is_in_the_way(*static_cast<const LightFrameHead*>(frame)));
    return false;
  });
}

TEST_F(Pipes, TakeTheLongestPacketHoweverSmallTheyAre) {
  configure(0x10000, 0x10000, 0);
  ASSERT_EQ(pipes_.init(), 0);
  // Three quarters of 65536 bytes are 49152, less than this perishable frame needs. An empty pipe
  // must take it all the same, or it could never leave.
  EXPECT_EQ(pipes_.push_send_bus(light_frame(0xFFFF, commands::kChannelData).data()), 0);
  EXPECT_EQ(pipes_.push_recv_bus(light_frame(0xFFFF, commands::kChannelData).data()), 0);
}

// If reading stopped earlier, a game that calls proc seldom would get its punishments later and
// later.
TEST_F(Pipes, AreReadyForAReadAsLongAsItFits) {
  configure(256 << 10, 0, 0);
  ASSERT_EQ(pipes_.init(), 0);
  // While the library doesn't run, is_recv_bus_ready() is always true, and the loop below would go
  // on until a push failed.
  KytSdkFramework::set_init_succ(true);
  const auto push = [this](uint32_t length) {
    return pipes_.push_recv_bus(light_frame(length, commands::kDataForClient).data());
  };
  int frames = 0;
  for (; pipes_.is_recv_bus_ready(); ++frames) ASSERT_EQ(push(1000), 0);
  EXPECT_GE(frames, 140);
  // The pipe has just said that it isn't ready, yet a whole read's worth of frames must still fit.
  // Frames of 101 bytes don't end at a whole word, so the padding between them has to fit too.
  for (size_t read = 0; read < 65552; read += 101) ASSERT_EQ(push(101), 0) << read;
  KytSdkFramework::set_init_succ(false);
}

// After a pause, all connections go on together. A game that leaves a few frames in the pipe must
// not hold them up until it calls proc again.
TEST_F(Pipes, AreReadyForAllConnectionsWhenNearlyEmpty) {
  configure(256 << 10, 0, 0);
  ASSERT_EQ(pipes_.init(), 0);
  KytSdkFramework::set_init_succ(true);
  const std::string frame = light_frame(1000, commands::kDataForClient);
  for (int i = 0; i < 140; ++i) ASSERT_EQ(pipes_.push_recv_bus(frame.data()), 0);
  // With 140000 of 262144 bytes in use, there isn't room for eight reads. At 65552 bytes each, as
  // in the test above, they would need 524416, more than even an empty pipe has.
  EXPECT_FALSE(pipes_.is_recv_bus_ready(8));
  for (int i = 0; i < 80; ++i) ASSERT_EQ(pipes_.pop_recv_bus(buffer_.data()), 0);
  // The 60 frames left use 60000 bytes, less than a quarter of the pipe (65536). That must be
  // enough for a yes, whatever the number of reads.
  EXPECT_TRUE(pipes_.is_recv_bus_ready(8));
  KytSdkFramework::set_init_succ(false);
}

TEST_F(Pipes, KeepTheProxiesApart) {
  ASSERT_EQ(pipes_.init(), 0);
  // Fills the data proxy's pipe, and leaves it full.
  count_until_full();
  std::string text = light_frame(100);
  reinterpret_cast<LightFrameHead*>(text.data())->target_service_ = {kBusiProxy, 0};
  EXPECT_EQ(pipes_.push_send_bus(text.data()), 0);
  // take() refuses all frames for the data proxy, and still gets the one for the business proxy.
  std::string taken;
  pipes_.drain_send_bus(SIZE_MAX, [&](const void* frame) {
    const bool is_text = copy_of_frame(frame) == text;
    if (is_text) taken = text;
    return is_text;
  });
  EXPECT_TRUE(taken == text);
}

TEST_F(Pipes, KeepTheirFramesInAReload) {
  ASSERT_EQ(pipes_.init(), 0);
  pipes_.push_send_bus(light_frame(100).data());
  pipes_.push_recv_bus(light_frame(100).data());
  // Shrinks the send pipe from its default size while it holds a frame that still fits.
  configure(0, 10000, 0);
  pipes_.reload();
  EXPECT_EQ(sent(), light_frame(100));
  EXPECT_EQ(pipes_.pop_recv_bus(buffer_.data()), 0);
}

// Global because the waker is a plain function pointer, so the lambda that counts can't capture
// anything.
int woken = 0;

TEST_F(Pipes, WakeTheIoThreadForEachFrameToSend) {
  ASSERT_EQ(pipes_.init(), 0);
  pipes_.set_send_waker([] { ++woken; });
  pipes_.push_send_bus(light_frame(100).data());
  pipes_.push_recv_bus(light_frame(100).data());
  // Only the send pipe's frame counts: the I/O thread itself fills the receive pipe, and needs no
  // wake for that.
  EXPECT_EQ(woken, 1);
  pipes_.set_send_waker(nullptr);
  pipes_.push_send_bus(light_frame(100).data());
  EXPECT_EQ(woken, 1);
}

}  // namespace
}  // namespace kyt_sdk_impl
