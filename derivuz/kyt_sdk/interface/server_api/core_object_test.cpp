/*
 * Checks the functions of both core objects from the game's side: what they return, and what the
 * backend hears of it. Most tests play a game with a running library, call the object, and then
 * read the backend's messages, which also empties them. The records come in two versions, one with
 * texts in arrays and one with pointers, and both must lead to the same messages. The players are
 * mostly on a phone, so that the checker's reports don't mix with the messages under test.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "derivuz/kyt_sdk/interface/server_api/testing/polling_game.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;

constexpr YufSdkAccount kAnn = {"Ann", 6, 1, 99, 5};
constexpr YufSdkAccountV1 kAnnV1 = {"Ann", 6, 1, 99, 5};
// One byte more than a packet may have.
constexpr uint8_t kTooLong[YUF_SDK_MAX_PACKET_LEN + 1] = {};

using CoreObject = PollingGame;

// The game may ask for the object before the library runs. It gets one whose functions answer -1.
TEST_F(CoreObject, WorksOnceTheLibraryRuns) {
  in_fresh_process([&] {
    KytSdkFramework::set_init_succ(false);
    core_ = __yuf_sdk_server_get_anti_cheat_core_object();
    const YufSdkPlayerAddInfo info = {};
    EXPECT_EQ(core_->add_player(&kAnn, &info), -1);
    EXPECT_EQ(core_->keep_alive_player(&kAnn), -1);
    EXPECT_EQ(core_->delete_player(&kAnn), -1);
    EXPECT_EQ(send(kAnn, package(7, "up")), -1);
    EXPECT_EQ(core_->get_packet(list_.get()), -1);

    start_library();
    // The object wasn't asked for again: each of its functions tries to start the feature as long
    // as there is no table.
    EXPECT_EQ(core_->add_player(&kAnn, &info), 0);
  });
}

TEST_F(CoreObject, NeedsItsRecords) {
  play([&] {
    const YufSdkPlayerAddInfo info = {};
    EXPECT_EQ(core_->add_player(nullptr, &info), -1);
    EXPECT_EQ(core_->add_player(&kAnn, nullptr), -1);
    EXPECT_EQ(core_->keep_alive_player(nullptr), -1);
    EXPECT_EQ(core_->delete_player(nullptr), -1);
    EXPECT_EQ(core_->on_packet_received(nullptr), -1);
    EXPECT_EQ(core_->get_packet(nullptr), -1);

    const auto* const v1 = __yuf_sdk_server_get_anti_cheat_core_object_v1();
    EXPECT_EQ(v1->on_packet_received(nullptr), -1);
    EXPECT_EQ(v1->get_packet(nullptr), -1);
    // One record for each thing that can be wrong: no account, no bytes, and a length that is one
    // over the limit. The other members are valid, so each refusal has a single cause.
    for (const YufSdkServerPacketV1& packet : {YufSdkServerPacketV1{nullptr, 30, kTooLong},
                                               {&kAnnV1, 30, nullptr},
                                               {&kAnnV1, sizeof(kTooLong), kTooLong}}) {
      EXPECT_EQ(v1->on_packet_received(&packet), -1);
    }
    // The calls were refused before anything went to the backend.
    EXPECT_TRUE(at_backend().empty());
  });
}

TEST_F(CoreObject, TellsTheBackendTheSameInBothVersions) {
  play([&] {
    const std::string bytes = package(7, "up");
    const YufSdkPlayerAddInfo info = {"Ann the Brave"};
    EXPECT_EQ(core_->add_player(&kAnn, &info), 0);
    EXPECT_EQ(core_->keep_alive_player(&kAnn), 0);
    EXPECT_EQ(send(kAnn, bytes), 0);
    EXPECT_EQ(core_->delete_player(&kAnn), 0);
    // Reading takes the messages away, so the second version starts from an empty list.
    const std::vector<WireMessage> heard = at_backend();
    ASSERT_EQ(heard.size(), 4u);
    EXPECT_NE(heard[0].body.find("Ann the Brave"), std::string::npos);
    EXPECT_TRUE(heard[2].body.ends_with(bytes));

    const auto* const v1 = __yuf_sdk_server_get_anti_cheat_core_object_v1();
    const YufSdkPlayerAddInfoV1 info_v1 = {"Ann the Brave"};
    const YufSdkServerPacketV1 packet = {&kAnnV1, static_cast<uint32_t>(bytes.size()),
                                         reinterpret_cast<const uint8_t*>(bytes.data())};
    EXPECT_EQ(v1->add_player(&kAnnV1, &info_v1), 0);
    EXPECT_EQ(v1->keep_alive_player(&kAnnV1), 0);
    EXPECT_EQ(v1->on_packet_received(&packet), 0);
    EXPECT_EQ(v1->delete_player(&kAnnV1), 0);
    const std::vector<WireMessage> heard_v1 = at_backend();
    ASSERT_EQ(heard_v1.size(), 4u);

    constexpr uint32_t kCommands[] = {commands::kAddUser, commands::kTickUser,
                                      commands::kChannelData, commands::kDeleteUser};
    for (size_t i = 0; i < heard.size(); ++i) {
      for (const WireMessage& message : {heard[i], heard_v1[i]}) {
        EXPECT_EQ(message.command, kCommands[i]);
        // The backend gets the library's game number, 1234, and not the 99 that the player's
        // record has.
        EXPECT_EQ(message.player, (WirePlayer{"Ann", 6, 1, 1234, 5}));
        // For the first version in the pair this compares a body with itself. It counts for the
        // second one, which must match byte for byte.
        EXPECT_EQ(message.body, heard[i].body);
      }
    }
  });
}

// The arrays are full to the last byte, and the records have memory of their own size.
TEST_F(CoreObject, ReadsTextsWithinTheirArraysAndWritesToNone) {
  play([&] {
    const auto player = std::make_unique<YufSdkAccount>(kAnn);
    const auto info = std::make_unique<YufSdkPlayerAddInfo>();
    memset(player->account, 'a', sizeof(player->account));
    memset(info->role_name, 'n', sizeof(info->role_name));
    EXPECT_EQ(core_->add_player(player.get(), info.get()), 0);
    // The account's array has 65 bytes, so 64 characters are left beside a NUL. The next two
    // checks show that the cut was made in a copy and not in the game's record.
    EXPECT_EQ(at_backend().at(0).player.value().account, std::string(64, 'a'));
    EXPECT_EQ(player->account[64], 'a');
    EXPECT_EQ(info->role_name[1023], 'n');

    const YufSdkAccountV1 nameless = {nullptr, 6, 1, 99, 5};
    const YufSdkPlayerAddInfoV1 no_name = {nullptr};
    // The version with pointers allows null for a text, which counts as an empty one.
    EXPECT_EQ(__yuf_sdk_server_get_anti_cheat_core_object_v1()->add_player(&nameless, &no_name), 0);
    EXPECT_EQ(at_backend().at(0).player.value().account, "");
  });
}

TEST_F(CoreObject, PassesUpNoMoreThanARecordHolds) {
  play([&] {
    // The limit includes the head: 20 + 2028 = 2048 passes, and one byte more is refused and
    // doesn't reach the backend.
    EXPECT_EQ(send(kAnn, package(7, zeros(2028))), 0);  // 2048 bytes with the package's head
    EXPECT_EQ(send(kAnn, package(7, zeros(2029))), -1);
    EXPECT_EQ(at_backend().size(), 1u);
  });
}

TEST_F(CoreObject, CarriesPacketsWithoutTakingMemory) {
  play([&] {
    constexpr YufSdkAccount kAtPc = {"Ann", 6, 2, 99, 5};
    // The three take different ways: a phone's packet, an ordinary package of a PC player, and one
    // that is longer than its head says, which the checker reports.
    const YufSdkServerPacket packets[] = {packet_of(kAnn, package(7, "up")),
                                          packet_of(kAtPc, package(7, "up")),
                                          packet_of(kAtPc, package(7, "up") + "and reported")};
    const auto send_and_fetch = [&] {
      for (const YufSdkServerPacket& packet : packets) core_->on_packet_received(&packet);
      core_->get_packet(list_.get());
    };
    // The first round may take memory that the later ones use again, so the count starts after it.
    send_and_fetch();
    const int before = allocations();
    for (int i = 0; i < 100; ++i) send_and_fetch();
    EXPECT_EQ(allocations(), before);
    // 101 rounds with the first one, and four messages in each, make 404.
    EXPECT_EQ(at_backend().size(), 101 * 4u) << "three packets, and a report about the last one";
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
