#include "derivuz/kyt_sdk/link/frame/frame_packing.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "testing/backend/wire_message.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkLightFrameHelper::pack_light_frame;

std::span<const uint8_t> bytes(const std::string& text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

AccountRecord player(const char* name, uint16_t type = 1, uint32_t game_id = 2) {
  AccountRecord account;
  account.construct();
  strcpy(account.account_id_.account_, name);
  account.account_id_.account_type_ = type;
  account.game_id_ = game_id;
  return account;
}

// Packs a frame, and reads it as a proxy does.
WireMessage packed(const FrameHeading& heading, const AppData& data) {
  std::vector<uint8_t> buffer(4096);
  EXPECT_EQ(pack_light_frame(buffer, heading, data), 0);
  auto& head = *reinterpret_cast<LightFrameHead*>(buffer.data());
  const uint32_t length = head.frame_len_;
  head.turn_to_network();
  return WireMessage::decode(std::string(buffer.begin(), buffer.begin() + length));
}

TEST(FramePacking, AddressesTheServiceThroughTheProxy) {
  const AccountRecord account = player("abc");
  const WireMessage message = packed({.command = 300004,
                                      .app_id = 77,
                                      .receiver = {5500, 0},
                                      .proxy = {kDataProxy, 5},
                                      .backfill_transaction_id = 8,
                                      .account = &account},
                                     bytes("hello"));
  EXPECT_EQ(message.light_flags, 0x83800000);  // a light frame, and the options below
  EXPECT_EQ(message.light_uin, message.uin);
  EXPECT_EQ(message.light_sender, (WireService{1001, 906}));
  EXPECT_EQ(message.light_receiver, (WireService{1001, 6694}));
  EXPECT_EQ(message.target, (WireService{20039, 0}));

  EXPECT_EQ(message.options, 0x03800000u);  // with an account tail
  EXPECT_EQ(message.command, 300004u);
  EXPECT_EQ(message.sender, (WireService{5043, 0xFFFFFFFF}));
  EXPECT_EQ(message.receiver, (WireService{5500, 0}));
  EXPECT_EQ(message.proxy, (WireService{20039, 0}));
  EXPECT_EQ(message.transaction_id, 0u);
  EXPECT_EQ(message.backfill_transaction_id, 8u);
  EXPECT_EQ(message.app_id, 77u);
  EXPECT_EQ(message.body, "hello");
  EXPECT_EQ(message.player, (WirePlayer{.account = "abc", .account_type = 1, .game_id = 2}));
}

TEST(FramePacking, GoesStraightToTheReceiverWithoutAProxy) {
  const WireMessage message = packed({.command = 1, .receiver = {5505, 3}}, bytes(""));
  EXPECT_EQ(message.target, (WireService{5505, 3}));
  EXPECT_EQ(message.light_receiver, (WireService{1001, 0}));
}

TEST(FramePacking, AnnouncesAnAccountOnlyWhenThereIsOne) {
  const WireMessage message = packed({.command = 1}, bytes("data"));
  EXPECT_EQ(message.options, 0x03000000u);
  EXPECT_EQ(message.body, "data");
}

TEST(FramePacking, KeepsAPlayerToOneUin) {
  const AccountRecord abc = player("abc"), accented = player("\xC3\xA9", 65535, 4294967295);
  const struct {
    uint32_t given;
    const AccountRecord* account;
    uint32_t uin;
  } kCases[] = {
      {0, &abc, 2596936709},  // made of "abc|1|2"
      {0, &accented, 688318379}, {9, &abc, 9}, {9, nullptr, 9}, {0, nullptr, 0},
  };
  for (const auto& c : kCases)
    EXPECT_EQ(packed({.uin = c.given, .account = c.account}, bytes("")).uin, c.uin);

  const AccountRecord nobody = player("");
  EXPECT_NE(packed({.account = &nobody}, bytes("")).uin,
            packed({.account = &nobody}, bytes("")).uin);
}

TEST(FramePacking, RefusesWhatDoesNotFit) {
  AccountRecord record = player("abc");  // packs to 43 bytes, and to 47 as a tail
  const std::string text(100, 'x');
  const struct {
    const char* what;
    size_t room;
    AppData data;
    const AccountRecord* account;
    int32_t result;
  } kCases[] = {
      {"heads", 99, bytes(""), nullptr, kBadArgument},
      {"heads alone", 100, bytes(""), nullptr, 0},
      {"bytes", 199, bytes(text), nullptr, kBadArgument},
      {"bytes, exactly", 200, bytes(text), nullptr, 0},
      {"a record", 142, record, nullptr, kEncodeFailed},
      {"a record, exactly", 143, record, nullptr, 0},
      {"an account", 246, bytes(text), &record, kNoRoomForAccount},
      {"an account, exactly", 247, bytes(text), &record, 0},
  };
  for (const auto& c : kCases) {
    std::vector<uint8_t> buffer(c.room);
    EXPECT_EQ(pack_light_frame(buffer, {.account = c.account}, c.data), c.result) << c.what;
  }
}

TEST(FramePacking, BuildsAppFramesThatStandInsideOtherMessages) {
  const auto frame = Comm_App_Frame::create(sizeof(Comm_App_Frame) + Comm_App_Frame::kMaxAppData);
  const AccountRecord account = player("abc");
  EXPECT_EQ(
      KytSdkLightFrameHelper::pack_app_frame_without_account(
          frame.get(),
          {.command = 5, .uin = 6, .app_id = 7, .proxy = {kDataProxy, 8}, .account = &account},
          bytes("data")),
      0);
  EXPECT_EQ(frame->frame_len_, 54u);
  EXPECT_EQ(frame->frame_desc_, 0x01000000u);
  EXPECT_EQ(frame->frame_uin_, 6u);
  EXPECT_EQ(frame->process_handler_, 7u);
  EXPECT_EQ(frame->proxy_service_, ServicesId(kDataProxy, 8));
  EXPECT_EQ(KytSdkLightFrameHelper::pack_app_frame_without_account(nullptr, {}, bytes("")),
            kBadArgument);
}

}  // namespace
}  // namespace kyt_sdk_impl
