#include "derivuz/kyt_sdk/link/frame/received_frame.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>
#include <string>

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/light_proto_app_extend.pb.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/frame/account_parser.h"
#include "testing/backend/wire_message.h"

namespace kyt_sdk_impl {
namespace {

const WirePlayer kPlayer = {.account = "abc", .account_type = 1, .game_id = 2};

std::string extension(const std::string& account) {
  sec_pb_proto::LightAppExtend message;
  auto* info = message.mutable_account_info();
  info->set_account(account);
  info->set_account_type(3);
  info->set_plat_id(4);
  info->set_game_id(5);
  info->set_world_id(6);
  info->set_channel_id(7);
  return message.SerializeAsString();
}

// Received bytes, in a block of exactly their size: a sanitiser notices each access outside of it.
struct Arrived {
  explicit Arrived(const std::string& bytes)
      : block(new uint8_t[bytes.size()]), unread(block.get(), bytes.size()) {
    std::copy(bytes.begin(), bytes.end(), block.get());
    result = preprocess_recv_frame(unread, &frame_len);
  }

  LightFrameHead& head() { return *reinterpret_cast<LightFrameHead*>(unread.data()); }

  Comm_App_Frame* unpack() { return KytSdkLightFrameHelper::unpack_light_frame(head(), &account); }

  std::unique_ptr<uint8_t[]> block;
  std::span<uint8_t> unread;
  uint32_t frame_len = 0;
  int32_t result;
  AccountRecord account;
};

std::string body(const Comm_App_Frame& frame) {
  const auto data = frame.appdata();
  return {data.begin(), data.end()};
}

TEST(ReceivedFrame, WaitsUntilItIsWhole) {
  const std::string frame = WireMessage{.body = "hello"}.encode();
  for (size_t length = 0; length < frame.size(); ++length) {
    const Arrived part(frame.substr(0, length));
    EXPECT_EQ(part.result, 0);
    EXPECT_EQ(part.frame_len, 0u);
    EXPECT_TRUE(std::equal(part.unread.begin(), part.unread.end(), frame.begin(),
                           [](uint8_t a, char b) { return a == static_cast<uint8_t>(b); }))
        << "bytes that are not whole stay as they came";
  }
  Arrived two(frame + frame);
  EXPECT_EQ(two.frame_len, frame.size());
  EXPECT_EQ(body(*two.unpack()), "hello");
}

TEST(ReceivedFrame, NamesThePlayer) {
  const struct {
    const char* what;
    std::optional<std::string> extension;
    std::optional<WirePlayer> tail;
    std::string account;
    uint32_t game_id;
  } kCases[] = {
      {"nobody", {}, {}, "", 0},
      {"in the tail", {}, kPlayer, "abc", 2},
      {"in the extension", extension("def"), {}, "def", 5},
      {"in the tail rather than the extension", extension("def"), kPlayer, "abc", 2},
      {"by 64 characters at most", extension(std::string(70, 'x')), {}, std::string(64, 'x'), 5},
  };
  for (const auto& c : kCases) {
    Arrived frame(
        WireMessage{.extension = c.extension, .command = 7, .body = "hello", .player = c.tail}
            .encode());
    ASSERT_EQ(frame.result, 0) << c.what;
    const Comm_App_Frame* app_frame = frame.unpack();
    ASSERT_TRUE(app_frame) << c.what;
    EXPECT_EQ(app_frame->frame_command_, 7u) << c.what;
    EXPECT_EQ(body(*app_frame), "hello") << c.what;
    EXPECT_EQ(frame.account.account_id_.account_, c.account) << c.what;
    EXPECT_EQ(frame.account.game_id_, c.game_id) << c.what;
  }
}

TEST(ReceivedFrame, KeepsOnlyTheUpperOptions) {
  Arrived frame(WireMessage{.options = 0x0301FFFF}.encode());
  EXPECT_EQ(frame.unpack()->frame_desc_, 0x03010000u);
}

struct WrongNumber {
  const char* what;
  size_t at;
  uint64_t value;
  int32_t result;

  std::string put_into(std::string frame) const {
    ksb::store_big_endian(frame.data() + at, static_cast<uint32_t>(value));
    return frame;
  }
};

// Each row takes a good frame with an extension and a tail, and spoils one number in it.
TEST(ReceivedFrame, IsRefusedWhenItsLengthsDisagree) {
  const std::string named = extension("def");
  const std::string good =
      WireMessage{.extension = named, .body = "hello", .player = kPlayer}.encode();
  const size_t total = good.size(), app_frame = 54 + named.size(), app_len = total - app_frame;
  constexpr size_t kTotalAt = 0, kExtensionLengthAt = 50;
  const size_t kAppLengthAt = app_frame;
  const WrongNumber kCases[] = {
      {"nothing spoilt", kTotalAt, total, 0},
      {"no frame at all", kTotalAt, 0, kFrameLengthInvalid},
      {"shorter than its heads", kTotalAt, 99, kFrameLengthInvalid},
      {"longer than any", kTotalAt, 65537, kFrameLengthInvalid},
      {"as long as can be written", kTotalAt, 0xFFFFFFFF, kFrameLengthInvalid},
      {"cut before the end of the extension", kTotalAt, 100, kExtensionInvalid},
      {"cut within the app frame", kTotalAt, total - 1, kAppLengthInvalid},
      {"an extension that leaves no room for an app frame", kExtensionLengthAt, total - 103,
       kExtensionInvalid},
      {"an extension past the end", kExtensionLengthAt, total, kExtensionInvalid},
      {"an extension without end", kExtensionLengthAt, 0xFFFFFFFF, kExtensionInvalid},
      {"half an extension", kExtensionLengthAt, named.size() / 2, kExtensionInvalid},
      {"no extension, but the flag", kExtensionLengthAt, 0, kExtensionInvalid},
      {"an app frame without a head", kAppLengthAt, 49, kAppLengthInvalid},
      {"an app frame past the end", kAppLengthAt, app_len + 1, kAppLengthInvalid},
      {"an app frame longer than any", kAppLengthAt, 65537, kAppLengthInvalid},
      {"an app frame without end", kAppLengthAt, 0xFFFFFFFF, kAppLengthInvalid},
  };
  for (const auto& c : kCases) {
    const Arrived frame(c.put_into(good));
    EXPECT_EQ(frame.result, c.result) << c.what;
    EXPECT_EQ(frame.frame_len, c.result == 0 ? total : 0) << c.what;
  }
}

// Its length is right, so the next frame can still be found.
TEST(ReceivedFrame, WithABadAccountIsLostAlone) {
  const std::string good = WireMessage{.body = "hello", .player = kPlayer}.encode();
  const size_t total = good.size(), app_len = total - 50, account_len = 43;
  const size_t kAppLengthAt = 50, kAccountLengthAt = total - 4;
  const WrongNumber kCases[] = {
      {"a frame without room for an account", kAppLengthAt, 92, kFrameTooShortForAccount},
      {"an account that reaches into the head", kAccountLengthAt, app_len - 53, kBadArgument},
      {"an account without end", kAccountLengthAt, 0xFFFFFFFF, kBadArgument},
      {"an account that is cut", kAccountLengthAt, account_len - 1, kAccountInvalid},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    Arrived frame(c.put_into(good));
    EXPECT_EQ(frame.result, 0);
    EXPECT_EQ(frame.frame_len, total);
    EXPECT_EQ(frame.unpack(), nullptr);

    Arrived same(c.put_into(good));
    EXPECT_EQ(
        KytSdkFrameAcountParser::unpack_account_from_frame(same.head().app_frame(), &same.account),
        c.result);
  }
}

// The sanitisers notice if a byte outside of the frame is read.
TEST(ReceivedFrame, StandsRandomDamage) {
  const std::string good =
      WireMessage{.extension = extension("def"), .body = "hello", .player = kPlayer}.encode();
  std::minstd_rand random(1);
  int accepted = 0;
  for (int i = 0; i < 20000; ++i) {
    std::string bytes = good;
    for (auto damage = 1 + random() % 4; damage > 0; --damage)
      bytes[random() % bytes.size()] = static_cast<char>(random());
    if (random() % 4 == 0) bytes.resize(random() % bytes.size());
    Arrived frame(bytes);
    if (frame.frame_len == 0) continue;
    if (const Comm_App_Frame* app_frame = frame.unpack()) {
      accepted += body(*app_frame).size() < bytes.size();
    }
  }
  EXPECT_GT(accepted, 1000);
}

}  // namespace
}  // namespace kyt_sdk_impl
