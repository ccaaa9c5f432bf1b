#include "derivuz/kyt_sdk/interface/server_api/waiting_packets.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <thread>

#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/interface/server_api/testing/polling_game.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/eventually.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;
using namespace std::chrono_literals;

class WaitingPackets : public PollingGame {
 protected:
  // Has the backend send data to a client.
  static void send_to_client(const std::string& data, uint16_t plat_id = 1) {
    send_down({.command = commands::kDataForClient,
               .body = zeros(8) + u16(1) + u16(1) + u16(static_cast<uint16_t>(data.size())) + data,
               .player = WirePlayer{"Ann", 6, plat_id, 1234, 5}});
  }

  // Hands over a packet as the channel plugin does.
  static int32_t queue(const std::string& data) {
    const KytSdkAntiSendDataInfo packet = {{"Ann", 6, 1, 1234, 5, 0, 0, {}},
                                           static_cast<uint32_t>(data.size()),
                                           reinterpret_cast<const uint8_t*>(data.data()),
                                           nullptr};
    return yuf_sdk_server_send_data_to_client(&packet);
  }

  static Packets numbers(int first, int end) {
    Packets texts;
    for (int i = first; i < end; ++i) texts.push_back(std::to_string(i));
    return texts;
  }

  static uint64_t stat(KytSdkStatId id) { return KytSdkReporter::instance().value(id, 1234); }
};

TEST_F(WaitingPackets, ComeOutInTheirOrderAHundredAtATime) {
  play([&] {
    for (const std::string& data : numbers(0, 150)) send_to_client(data);
    EXPECT_EQ(fetch(), numbers(0, 100));
    EXPECT_EQ(fetch(), numbers(100, 150));
    constexpr YufSdkAccount kAnn = {"Ann", 6, 1, 1234, 5};
    EXPECT_EQ(memcmp(&list_->packets[49].account, &kAnn, sizeof(kAnn)), 0);
    EXPECT_EQ(fetch(), Packets{});
    EXPECT_EQ(stat(KytSdkStatId::kPacketsFetched), 150u);
  });
}

TEST_F(WaitingPackets, LeaveAloneWhatTheyDoNotFill) {
  play([&] {
    // Returns how many bytes of the list were written, up to the last one that isn't '#'.
    const auto written = [&] {
      const auto* const bytes = reinterpret_cast<const char*>(list_.get());
      return std::string_view(bytes, sizeof(*list_)).find_last_not_of('#') + 1;
    };
    queue(std::string(2048, 'x'));
    fetch();
    memset(list_.get(), '#', sizeof(*list_));
    fetch();
    EXPECT_EQ(written(), sizeof(list_->packet_cnt));
    queue("short");
    fetch();
    EXPECT_EQ(written(), offsetof(YufSdkServerPacketList, packets[0].packet[5]));
  });
}

TEST_F(WaitingPackets, AreDroppedWhenTooLong) {
  play([&] {
    EXPECT_EQ(queue(zeros(2048)), 0);
    EXPECT_EQ(queue(zeros(2049)), 2);
    EXPECT_EQ(fetch(), Packets{zeros(2048)});

    constexpr uint16_t kPc = 2;  // a PC client's data are wrapped in heads of 30 bytes
    send_to_client(std::string(2018, 'x'), kPc);
    EXPECT_EQ(fetch().size(), 1u);
    send_to_client(std::string(2019, 'x'), kPc);
    EXPECT_EQ(fetch(), Packets{});
  });
}

TEST_F(WaitingPackets, AreDroppedWhileThePipeIsFull) {
  play([&] {
    configure([](Config& config) { config.base_config_.anti_cheat_bus_recv_buf_size_ = 200; });
    KytSdkBusMgr::instance().reload();
    EXPECT_EQ(queue("one"), 0);
    EXPECT_EQ(queue("two"), 0);
    EXPECT_EQ(queue("three"), 2);
    EXPECT_EQ(stat(KytSdkStatId::kWaitingPacketsDropped), 1u);
    EXPECT_EQ(fetch(), (Packets{"one", "two"}));
    EXPECT_EQ(queue("four"), 0);
  });
}

TEST_F(WaitingPackets, ReachOneOfSeveralThreadsEach) {
  play([&] {
    constexpr int kPackets = 20000;
    std::atomic<size_t> fetched = 0;
    std::vector<Packets> by_thread(4);
    std::vector<std::jthread> threads;
    for (Packets& mine : by_thread) {
      threads.emplace_back([&] {
        const auto list = std::make_unique<YufSdkServerPacketList>();
        eventually([&] {
          const Packets packets = fetch(list.get());
          mine.insert(mine.end(), packets.begin(), packets.end());
          return (fetched += packets.size()) >= kPackets;
        });
      });
    }
    Packets sent = numbers(0, kPackets);
    for (const std::string& data : sent) ASSERT_EQ(queue(data), 0);
    threads.clear();

    Packets all;
    for (const Packets& mine : by_thread) all.insert(all.end(), mine.begin(), mine.end());
    std::ranges::sort(all);
    std::ranges::sort(sent);
    EXPECT_TRUE(all == sent) << all.size() << " came";
  });
}

TEST_F(WaitingPackets, LieInTheLibraryForVersionOne) {
  play([&] {
    const auto* const v1 = __yuf_sdk_server_get_anti_cheat_core_object_v1();
    for (const std::string& data : numbers(0, 101)) queue(data);
    YufSdkServerPacketListV1 list = {};
    EXPECT_EQ(v1->get_packet(&list), 0);
    EXPECT_EQ(fetch(), Packets{"100"}) << "a fetch of the other version leaves the list alone";
    ASSERT_EQ(list.packet_cnt, 100u);
    const YufSdkServerPacketV1& last = list.packets[99];
    EXPECT_EQ(std::string(last.packet, last.packet + last.packet_len), "99");
    const YufSdkAccountV1& player = *last.account;
    EXPECT_EQ((WirePlayer{player.account, static_cast<uint16_t>(player.account_type),
                          static_cast<uint16_t>(player.plat_id), player.game_id, player.world_id}),
              (WirePlayer{"Ann", 6, 1, 1234, 5}));

    EXPECT_EQ(v1->get_packet(&list), 0);
    EXPECT_EQ(list.packet_cnt, 0u);
  });
}

TEST_F(WaitingPackets, TellHowOftenTheGameAsks) {
  play([&] {
    for (int i = 0; i < 59; ++i) fetch();
    clock_.advance(6s);
    fetch();
    EXPECT_EQ(stat(KytSdkStatId::kFetchesPerSecond), 10u);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
