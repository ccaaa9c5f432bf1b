/*
 * Runs a server and reads the far end of its bus with a BusPeer, to see whether each bill reaches
 * the file, the bus, both or neither. The outcome depends on the bill's type, the player's uin and
 * the log settings, which the tests change before the start or by a reload. The last two tests
 * cover the thread that writes the files later.
 */
#include "commlib/comm/server/application/server_bills.h"

#include "commlib/comm/server/testing/application_test.h"
#include "commlib/comm/server/testing/bus_peer.h"

namespace {

class BillsOfAServer : public ApplicationTest {
 protected:
  // Writes a bill, and tells where it went: "file;" for the file, and "2 via 10;" for a frame to a
  // service of type 2 by way of a proxy of type 10.
  std::string bill(uint32_t log_type, uint32_t uin) {
    // Only what the file gains after this point belongs to the new bill. This works because these
    // servers write a bill at once, without the flush thread.
    const size_t filed = written_to("gamesvr_bill").size();
    CommBillRecord::instance().set_log_type(log_type).set_game_id(100).set_uin(uin).flush();
    const std::string line = written_to("gamesvr_bill").substr(filed);

    std::string places = line.empty() ? "" : "file;";
    for (std::string& message : peer_.receive()) {
      const Comm_App_Frame& frame = frame_in(message);
      EXPECT_EQ(+frame.frame_command_, 20001u);
      EXPECT_EQ(+frame.frame_uin_, uin);
      EXPECT_EQ(+frame.process_handler_, 100u);
      EXPECT_EQ(frame.send_service_, kOwn);
      const auto text = std::make_unique_for_overwrite<CommStringBuffer>();
      EXPECT_EQ(frame.appdata_decode(*text), 0);
      // The frame must carry the same text as the file. A bill kept out of the file has nothing to
      // compare with.
      EXPECT_TRUE(line.empty() || text->string_buffer_ == line);
      places += std::to_string(frame.recv_service_.services_type_) + " via " +
                std::to_string(frame.proxy_service_.services_type_) + ";";
    }
    return places;
  }

  BusPeer peer_;
};

TEST_F(BillsOfAServer, ReachTheBusAsTheConfigurationSaysAlsoAfterAReload) {
  // The first three parameters are log types: one that is dropped entirely, one that isn't filed,
  // and one that also goes to a service of type 70 via 80. The fourth is the usual proxy, and also
  // the uin that no filter touches.
  const auto configure = [](uint32_t dropped, uint32_t unfiled, uint32_t relayed, uint16_t proxy) {
    edit([&](framework_config& config) {
      LogInfo& info = config.log_info_;
      info.bill_filter_type_count_ = info.bill_local_filter_type_count_ = 1;
      info.bill_filter_type_list_[0] = dropped;
      info.bill_local_filter_type_list_[0] = unfiled;
      info.bill_proxy_type_ = proxy;
      // Bills of the player whose uin is this number are never filtered.
      info.bill_uin_no_filter_mod_num_ = proxy;
      info.bill_relay_svr_count_ = 1;
      info.bill_relay_svr_list_[0] = {{}, /*proxy=*/80, /*receiver=*/70, 1, {relayed}};
    });
  };
  configure(1, 2, 3, 10);
  const auto loop = [&] {
    // The pipe's name holds the server's type and its number from -I.
    ASSERT_EQ(peer_.attach("BRAKPIPE.20039.7.MMAP"), 0);
    EXPECT_EQ(bill(1, 11), "");
    // The same type as before, but uin 10 is exempt, so the bill goes everywhere.
    EXPECT_EQ(bill(1, 10), "file;2 via 10;");
    EXPECT_EQ(bill(2, 11), "2 via 10;");
    EXPECT_EQ(bill(3, 11), "file;2 via 10;70 via 80;");
    // Of the two bills of type 1, the dropped one isn't counted. The other counts once for game
    // 100 and once for the total.
    EXPECT_EQ(counted_.of(comm::kStatBillsWritten, 100, 1), 1u);
    EXPECT_EQ(counted_.of(comm::kStatBillsWritten, 0, 1), 1u);

    // Every type changes its role, so each line below would fail if the reload had kept an old
    // setting.
    configure(3, 1, 2, 11);
    ASSERT_EQ(server_->reload_config({}), 0);
    EXPECT_EQ(bill(3, 10), "");
    EXPECT_EQ(bill(3, 11), "file;2 via 11;");
    EXPECT_EQ(bill(1, 10), "2 via 11;");
    EXPECT_EQ(bill(2, 10), "file;2 via 11;70 via 80;");

    edit([](framework_config& config) { config.log_info_.bill_output_ = 2; });
    ASSERT_EQ(server_->reload_config({}), 0);
    // With output 2, nothing is sent: type 2 is still the relayed type, but even its relay gets no
    // frame.
    EXPECT_EQ(bill(2, 10), "file;");
    // Type 3 is dropped for bills at this point. The statistics lines ignore that filter, and they
    // don't go over the bus.
    server_->stat_record().set_log_type(3).set_text("unfiltered").flush();
    EXPECT_NE(written_to("gamesvr_stat").find("unfiltered"), std::string::npos);
    EXPECT_TRUE(peer_.receive().empty());
  };
  EXPECT_EQ(run(loop), 0);
}

TEST_F(BillsOfAServer, WithoutABusTheyAreOnlyFiled) {
  const auto write = [] { CommBillRecord::instance().set_text("sold").flush(); };
  const auto as_bus_daemon = [&] {
    write();
    ASSERT_EQ(peer_.attach("BRAKPIPE.1.7.MMAP"), 0);
    EXPECT_TRUE(peer_.receive().empty());
  };
  EXPECT_EQ(run(as_bus_daemon, "dazevar -t 1 -I 7 -P 9100"), 0);
  // The daemon is set not to send, which is no failure. The main server below is meant to send but
  // has no bus, so post() fails with 5014; its bill is filed all the same.
  EXPECT_FALSE(in_log("bill output net fail"));

  clock_.advance(std::chrono::hours(1));  // the log line below is throttled
  EXPECT_EQ(run(write, "mainsvr -t 20006 -I 7 -P 9100"), 0);
  EXPECT_NE(written_to("mainsvr_bill").find("sold"), std::string::npos);
  EXPECT_TRUE(in_log("send to logsvr fail. ret=5014"));
}

TEST_F(BillsOfAServer, WithAnUnknownBillDivTypeTheyAreOnlySent) {
  edit([](framework_config& config) { config.log_info_.bill_div_type_ = 9; });
  const auto loop = [&] {
    ASSERT_EQ(peer_.attach("BRAKPIPE.20039.7.MMAP"), 0);
    // The file couldn't be opened, but the server starts and sends its bills. The proxy's type is
    // 0 because none is configured.
    EXPECT_EQ(bill(1, 11), "2 via 0;");
  };
  EXPECT_EQ(run(loop), 0);
  EXPECT_TRUE(in_log("[TAG:][framework] init bill fail. ret=-1"));
}

TEST_F(BillsOfAServer, ABillWaitsForTheFlushThreadAlsoWithoutAnInterval) {
  edit([](framework_config& config) {
    config.log_info_.flush_thread_ = 1;
    config.log_info_.flush_interval_usec_ = 0;
  });
  const auto bill_waits = [] {
    const size_t filed = written_to("gamesvr_bill").size();
    CommBillRecord::instance().set_text("sold").flush();
    // An unchanged size means that the bill is still waiting. The thread may write it before this
    // check, so one attempt proves nothing, and the test repeats it until it sees a bill wait.
    return written_to("gamesvr_bill").size() == filed;
  };
  EXPECT_EQ(run([&] { EXPECT_TRUE(eventually(bill_waits)); }), 0);
}

TEST_F(BillsOfAServer, WhatTheFlushThreadHoldsIsWrittenAtTheEnd) {
  edit([](framework_config& config) {
    config.log_info_.flush_thread_ = 1;
    // This is 1000 seconds, far longer than the test. What the files hold after run() was
    // therefore written by the end of the server, not by the interval.
    config.log_info_.flush_interval_usec_ = 1000000000;
  });
  const auto loop = [] {
    CommBillRecord::instance().set_text("last bill").flush();
    QOL_LOG(QOL_LIB::kLogError, "last line");
    EXPECT_FALSE(in_log("last bill") || in_log("last line"));
  };
  EXPECT_EQ(run(loop), 0);
  EXPECT_TRUE(in_log("last bill") && in_log("last line"));
}

}  // namespace
