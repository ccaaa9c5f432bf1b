/*
 * Checks what a shipped line looks like to the backend, and that a flood of bills leaves room for
 * packets. The first test needs only the pipe and takes the message back out of it, while the
 * second sends through real connections to a backend that can stop reading. The shipper is global,
 * so both tests remove it at their end.
 */
#include "derivuz/kyt_sdk/link/log_service.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/log_shipping.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "derivuz/kyt_sdk/link/testing/traffic_fixture.h"
#include "light_proto_public_lightlogsvr.pb.h"

namespace kyt_sdk_impl {
namespace {

TEST(LogService, GetsALineWithWhereItComesFrom) {
  KytSdkBusMgr::instance().init();
  KytSdkFramework::set_game_id(20001);
  ship_lines_to_log_service();
  EXPECT_EQ(ship_line({ShippedKind::kBill, 0, 1797066193, "a|b|c"}), 0);

  const auto messages = take_sent_messages();
  ASSERT_EQ(messages.size(), 1u);
  const WireMessage& message = messages[0];
  // The numbers are written out here and below, so a changed constant in the library can't change
  // the expected value along with it.
  EXPECT_EQ(message.command, 2000201u);
  EXPECT_EQ(message.receiver, (WireService{20002, 0}));
  EXPECT_EQ(message.app_id, 20001u);
  EXPECT_FALSE(message.player.has_value());

  sec_pb_proto::LightLogCommRecord record;
  ASSERT_TRUE(record.ParseFromString(message.body));
  EXPECT_EQ(record.data_type(), 2);
  EXPECT_EQ(record.cluster_id(), 1001u);
  EXPECT_EQ(record.app_id(), 906u);
  EXPECT_EQ(record.game_id(), 20001u);
  EXPECT_EQ(record.node_id(), 5043u);
  EXPECT_EQ(record.server_ip(), KytSdkSelfSvcInfo::instance().local_ip());
  EXPECT_EQ(record.time(), 1797066193u);
  EXPECT_EQ(record.data(), "a|b|c");

  // Bills are counted where they are made.
  const auto lines = [] {
    return KytSdkReporter::instance().value(KytSdkStatId::kLinesShipped, 20001, kLogError);
  };
  EXPECT_EQ(lines(), 0u);
  ship_line({ShippedKind::kLog, kLogError, 1797066193, "[ERROR]sent"});
  EXPECT_EQ(lines(), 1u);

  // The shipper goes before the pipes do, since a line shipped in between would still be sent into
  // them.
  set_log_shipper(nullptr);
  KytSdkFramework::set_game_id(0);
  KytSdkBusMgr::instance().fini();
}

TEST_F(Traffic, HasRoomForPacketsHoweverManyBillsCome) {
  start();
  ship_lines_to_log_service();
  ASSERT_EQ(backend_.wait_for_connections(kConnections), size_t{kConnections});
  const std::string bill(1000, 'x');
  const auto ship = [&] { return ship_line({ShippedKind::kBill, 0, 0, bill}); };
  // From here on, bytes pile up in the connections, which is what the bound in ship() measures.
  backend_.stop_reading(true);
  // Each round ships until a bill is refused, because the pipe is full or too many bytes wait in
  // the connections. Bills still in the pipe don't count towards that bound, so the I/O thread has
  // to move them on between the rounds.
  for (int i = 0; i < 100; ++i) {
    while (ship() == 0) continue;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the I/O thread makes room
  }
  // Bills are refused before they fill the connections. Otherwise they would fill the pipe, too.
  EXPECT_TRUE(eventually([] { return KytSdkBusMgr::instance().is_send_bus_empty(); }));
  // A packet 60 times the size of a bill still finds room, though the backend reads nothing yet.
  EXPECT_EQ(try_to_send(1, std::string(60'000, 'x')), 0);

  backend_.stop_reading(false);
  // The refusal doesn't last: when the backend reads again, the waiting bytes fall to the bound,
  // and bills are taken again.
  EXPECT_TRUE(eventually([&] { return ship() == 0; }));
  set_log_shipper(nullptr);
}

}  // namespace
}  // namespace kyt_sdk_impl
