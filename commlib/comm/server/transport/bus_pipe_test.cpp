/*
 * Tests the server's side of the bus through a real mapped file, with the test itself in the part
 * of the daemon. ask() cuts a message and pushes it, an echo server in a child process sends it
 * back, and answer() joins the frames that return. The fixture's server_ makes the file, and the
 * child maps it again without emptying it. Tests that need no child use server_ directly.
 */
#include "commlib/comm/server/transport/bus_pipe.h"

#include <gtest/gtest.h>

#include "commlib/comm/protocol/brak_config.ksb.h"
#include "commlib/comm/protocol/route.ksb.h"
#include "commlib/comm/server/statistics/server_frame_monitor.h"
#include "commlib/comm/server/testing/counted_statistics.h"
#include "commlib/comm/server/testing/frames.h"
#include "commlib/qollib/server/property_tree.h"
#include "testing/eventually.h"
#include "testing/log_lines.h"
#include "testing/process/child_process.h"

namespace {

// Must be the file that server_ makes for type 20039 and id 7, or the daemon would attach to
// another one.
constexpr char kFile[] = "C:\\Temp\\BRAKPIPE.20039.7.MMAP";

// The other end of the file. Unlike BusPeer, it hands out single frames, and notices when the file
// is replaced.
struct BusDaemon : QOL_Bus_MMAPPipe, FrameSink {
  int attach() {
    return initialize(
        kFile, 65536,
        {.max_bus_check_pkg_num = 1, .max_bus_check_time_gap = std::chrono::seconds(1)});
  }
  int32_t push_back_sendpipe(const Comm_App_Frame& frame, MessageExtras = {}) override {
    // The daemon pushes into pipe 0, from which the server receives, and pops from pipe 1. The
    // length is not checked here, so a test can send a bad frame.
    return push_back_bus(0, &frame);
  }
  // Returns the next frame, or an empty text if the server has sent none.
  std::string pop() {
    // The room is reused, so bytes of an earlier frame may stand behind this one; the length in
    // the head cuts them off.
    return pop_front_bus(1, room.data()) == 0 ? room.substr(0, frame_in(room).frame_len_) : "";
  }

  std::string room = std::string(65536, '\0');
};

class BusPipe : public testing::Test {
 protected:
  BusPipe() {
    config_->construct();
    config_->comm_cfg.recv_pipe_len = config_->comm_cfg.send_pipe_len = 2097153;
    config_->self_cfg.self_svr_info.svr_type = 20039;
    config_->self_cfg.self_svr_info.svr_id = 7;
    config_->self_cfg.use_posix_brak_pipe = 1;
    EXPECT_EQ(server_.getpara_from_brakcfg(*config_), 0);
    // Begins with empty pipes, whatever an earlier test has left. attach() gives no pipe lengths,
    // so the server must make the file first.
    EXPECT_EQ(server_.init_by_cfg(65536, 1, BusStart::kAnew), 0);
    EXPECT_EQ(daemon_.attach(), 0);
  }

  // A process that answers each message with itself.
  std::function<int()> echo_server() {
    return [this] {
      // Frames may have been asked before this process starts, and kKeepFrames lets them survive.
      // The loop ends only on a failure, so the process otherwise runs until it is killed.
      if (server_.init_by_cfg(65536, 1, BusStart::kKeepFrames) != 0) return 1;
      for (Comm_App_Frame* whole;; usleep(100)) {
        while (server_.pop_front_recvpipe(frame_.get()) == 0) {
          server_.big_frame_mgr().proc_recv_frame(*frame_, &whole);
          if (whole && server_.post_buf_to_msgqueue(*whole, whole->appdata()) != 0) return 2;
        }
      }
    };
  }

  void ask(const std::string& data) {
    EXPECT_EQ(manager_.post_buf_to_msgqueue(Comm_App_Frame(7), bytes_of(data), daemon_), 0);
  }

  std::string answer() {
    std::string frame;
    Comm_App_Frame* whole = nullptr;
    // If nothing comes in time, the loop ends without a message. `frame` is declared outside, so
    // it still exists when the message is read.
    while (!whole && eventually([&] { return !(frame = daemon_.pop()).empty(); })) {
      manager_.proc_recv_frame(frame_in(frame), &whole);
    }
    return whole ? data_of(*whole) : "no answer";
  }

  // Declared before server_, so it is there before the server counts anything and goes after it.
  CountedStatistics counted_;
  std::unique_ptr<brak_config> config_ = std::make_unique<brak_config>();
  std::unique_ptr<Comm_App_Frame> frame_ = Comm_App_Frame::create(65536);
  Brak_MMAP_BusPipe server_;
  BusDaemon daemon_;
  Comm_Big_AppFrame_Mgr manager_;
};

TEST_F(BusPipe, ADaemonThatIsTooSlowStillGetsWholeMessages) {
  const std::string message = patterned(1 << 20);  // 17 pieces; the daemon takes ten a turn
  size_t posted = 0, arrived = 0;
  // 34 turns of ten frames are 340, or 20 messages of 17 pieces. With its heads a message takes
  // 1050276 bytes, so the pipe of 2097153 cannot hold two of them, and some are refused.
  for (int i = 0; i < 34; ++i) {
    posted += server_.post_buf_to_msgqueue(Comm_App_Frame(7), bytes_of(message)) == 0;
    for (int frames = 0; frames < 10; ++frames) {
      std::string frame = daemon_.pop();
      Comm_App_Frame* whole = nullptr;
      if (!frame.empty()) manager_.proc_recv_frame(frame_in(frame), &whole);
      if (whole) arrived += data_of(*whole) == message;
    }
  }
  EXPECT_GE(arrived, 15u) << "the daemon has taken enough frames for 20";
  // Each refused message counts once, under its own command 7, as check_room() does with the
  // message's head. A piece without room would count under the command of the pieces.
  EXPECT_EQ(counted_.of(comm::kStatSendFailed, 0, 7), 34 - posted);
}

TEST_F(BusPipe, TwoProcessesExchangeFramesAndAMegabyte) {
  const ChildProcess server(echo_server());
  for (int round = 0; round < 3; ++round) {  // so that both pipes begin again at their start
    // Three rounds send more than 3 MiB through pipes of little more than 2 MiB. The lengths give
    // a frame without data, a short one and 17 pieces.
    for (const size_t length : {0, 300, 1 << 20}) {
      ask(patterned(length));
      ASSERT_TRUE(answer() == patterned(length)) << length;
    }
  }
}

TEST_F(BusPipe, AReaderThatIsKilledGoesOnInOrder) {
  constexpr int kFrames = 20000, kKills = 4;
  int asked = 0, next = 0, lost = 0;
  const auto take = [&](const std::string& data) {
    const int number = std::stoi(data);
    EXPECT_GE(number, next);
    // Adds the numbers that were skipped: if 5 is due and 7 comes, two are lost and 8 is due next.
    // A frame that comes twice or too late fails the check above.
    lost += number - std::exchange(next, number + 1);
  };
  for (int kill = 0; kill < kKills; ++kill) {
    for (int i = 0; i < kFrames / kKills; ++i) ask(std::to_string(asked++));
    ChildProcess server(echo_server());
    // One answer shows that the process is at work, so the kill does not come before it has begun.
    take(answer());
    server.signal(SIGKILL);
    ASSERT_EQ(server.wait(), 128 + SIGKILL);
    // Takes what the dead process had already answered. What it had not read waits in the other
    // pipe for the next process.
    for (std::string frame; !(frame = daemon_.pop()).empty();) take(data_of(frame_in(frame)));
  }
  // This last number, 20000, ends the loop below. If no answer comes, stoi() throws, so the loop
  // cannot go on forever.
  ask(std::to_string(kFrames));
  const ChildProcess server(echo_server());
  while (next <= kFrames) take(answer());
  EXPECT_LE(lost, kKills) << "only the frame in its hands dies with a process";
}

TEST_F(BusPipe, BothProcessesFindTheFileThatReplacesTheirs) {
  const ChildProcess server(echo_server());
  ask("old");
  ASSERT_EQ(answer(), "old");
  // Replaces the file while the child still has the old one mapped. The daemon must notice before
  // it asks again, or the question would go into the old file.
  ASSERT_EQ(server_.init_by_cfg(65536, 1, BusStart::kAnew), 0);
  for (int call = 0; call < 2; ++call) daemon_.check_same_bus_file();  // each second call looks
  ask("new");
  EXPECT_EQ(answer(), "new");
}

TEST_F(BusPipe, CountsWhatPassesAndRefusesWhatCannot) {
  Comm_App_Frame head(7);
  head.process_handler_ = 3;
  const auto push = [&](uint32_t length) {
    *frame_ = head;
    frame_->frame_len_ = length;
    return server_.push_back_sendpipe(*frame_);
  };
  EXPECT_EQ(push(49), comm::kBadFrameLength);
  EXPECT_EQ(push(65536), comm::kBadFrameLength);
  // 32 frames of 65535 bytes are 2097120, which leaves at most 33 bytes of the 2097153 for another
  // one.
  for (int i = 0; i < 33; ++i) EXPECT_EQ(push(65535), i < 32 ? 0 : comm::kSendPipeFull);

  daemon_.push_back_sendpipe(Comm_App_Frame(8, 49));
  daemon_.push_back_sendpipe(head);
  EXPECT_EQ(server_.pop_front_recvpipe(frame_.get()), 0);
  EXPECT_EQ(frame_->frame_command_, 7u) << "what is shorter than a head is dropped";
  EXPECT_EQ(server_.pop_front_recvpipe(frame_.get()), -1);

  // Bad lengths do not count as failed sends, only the full pipe does, and the dropped short frame
  // does not count as received. Each number stands under handler 3 and again under 0.
  const std::pair<uint32_t, uint64_t> kCounts[] = {{comm::kStatFramesReceived, 1},
                                                   {comm::kStatBytesReceived, 50},
                                                   {comm::kStatFramesSent, 32},
                                                   {comm::kStatBytesSent, 32 * 65535},
                                                   {comm::kStatSendFailed, 1}};
  for (const auto& [id, count] : kCounts) {
    for (const uint32_t app : {0, 3}) EXPECT_EQ(counted_.of(id, app, 7), count) << id;
  }
}

TEST_F(BusPipe, DumpsTheFramesOfAMonitoredUser) {
  ServerFrameMonitor::instance().set_monitored({9}, {});
  const LogLines log;
  for (const uint32_t uin : {8, 9}) {
    daemon_.push_back_sendpipe(Comm_App_Frame(7, 50, uin, 1, 2, 0));
    // This marks the frame of user 9 as tracked. The same frame is then pushed, and its mark
    // brings the second dump.
    server_.pop_front_recvpipe(frame_.get());
    server_.push_back_sendpipe(*frame_);
  }
  // The monitor is shared by the whole process, so it is emptied again for the tests that follow.
  ServerFrameMonitor::instance().set_monitored({}, {});
  ASSERT_EQ(log.lines().size(), 2u);
  EXPECT_TRUE(log.lines()[0].starts_with("4 [framework] [[TRACK MONITOR][Recv]]Len:50"));
  EXPECT_TRUE(log.lines()[1].starts_with("4 [framework] [[TRACK MONITOR][Send]]Len:50"));
}

TEST_F(BusPipe, SendsAFrameWithItsRoute) {
  FrameRouteInfo route;
  route.construct();
  const Comm_App_Frame head(7);
  const std::string most = patterned(Comm_App_Frame::kMaxAppData);
  // One byte too many fails in set_appdata(). The longest data passes there, but leaves no room
  // for the route.
  EXPECT_EQ(server_.pipe_sendbuf_to_service(head, bytes_of(most + "x"), route), comm::kTooLong);
  EXPECT_EQ(server_.pipe_sendbuf_to_service(head, bytes_of(most), route), -1) << "no room for it";
  EXPECT_EQ(server_.pipe_sendbuf_to_service(head, bytes_of("hello"), route), 0);
  const std::string packed_route(12, '\0'), its_length("\0\0\0\x0C", 4);
  // Behind the 5 bytes of data come the 12 of the route and its length as four big-endian bytes.
  // As this is the first frame to come out, the two failures have pushed nothing.
  EXPECT_EQ(daemon_.pop(), make_frame(head, "hello" + packed_route + its_length));
}

TEST_F(BusPipe, ChecksItsConfiguration) {
  const struct {
    int receive, send, type, id;
    const char* bad_key;
  } kCases[] = {
      {2097153, 838860799, 1, 2, nullptr},
      {2097152, 2097153, 3, 4, "COMMCFG|RECVPIPELEN"},
      {2097153, 838860800, 3, 4, "COMMCFG|SENDPIPELEN"},
      {2097153, 2097153, 65536, 4, "SELFCFG|SELFSVRTYPE"},
      {2097153, 2097153, 3, 0, "SELFCFG|SELFSVRID"},
  };
  // One object goes through all cases: the first sets type 1 and id 2, and the file name must
  // still show them after each refused configuration.
  Brak_MMAP_BusPipe pipe;
  for (const auto& c : kCases) {
    QOL_Property_Tree config;
    for (const char* section : {"COMMCFG", "SELFCFG"}) config.add_node("", section);
    config.set_int("COMMCFG", "RECVPIPELEN", c.receive);
    config.set_int("COMMCFG", "SENDPIPELEN", c.send);
    config.set_int("SELFCFG", "SELFSVRTYPE", c.type);
    config.set_int("SELFCFG", "SELFSVRID", c.id);
    const LogLines log;
    EXPECT_EQ(pipe.getpara_from_cfgfile(config), c.bad_key ? 5016 : 0);
    EXPECT_EQ(pipe.get_pipe_file_name(), "BRAKPIPE.1.2.MMAP");
    if (!c.bad_key) continue;
    EXPECT_EQ(log.lines().at(0), "4 [TAG:][framework] Get configure file error. " +
                                     std::string(c.bad_key) + " key error..");
  }
}

TEST(BusPipeName, TellsTheService) {
  const struct {
    const char* path;
    int32_t plain, strict;
    uint32_t number = 0;
  } kCases[] = {
      {"BRAKPIPE.20039.7.MMAP", 0, 0},
      {"C:\\Temp\\/BRAKPIPE.20039.7.MMAP", 0, 0},
      {"BRAKPIPE_3.20039.7.MMAP", -1, 0, 3},
      {"BRAKPIPE.020039.7.MMAP", 0, -1},
      {"BRAKPIPE.20039.7.MMAP.old", 0, -1},
      {"BRAKPIPE.20039.MMAP", -1, -1},
      {nullptr, 5176, 5176},
  };
  for (const auto& c : kCases) {
    ServicesId plain, strict;
    // Begins at 0 for each case, so a refused name that changed it would show.
    uint32_t number = 0;
    EXPECT_EQ(Brak_MMAP_BusPipe::parse_pipe_file_name(c.path, &plain), c.plain) << c.path;
    EXPECT_EQ(Brak_MMAP_BusPipe::parse_pipe_file_name_ex(c.path, &strict, &number), c.strict);
    EXPECT_EQ(plain == ServicesId(20039, 7), c.plain == 0) << c.path;
    EXPECT_EQ(strict == ServicesId(20039, 7), c.strict == 0) << c.path;
    EXPECT_EQ(number, c.number) << c.path;
  }
}

}  // namespace
