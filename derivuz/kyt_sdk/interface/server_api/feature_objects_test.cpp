// Tests how the functions of the server API convert their records for the features. The features
// have tests of their own, and library/server_api_test.cpp tests the way to the backend and back.
#include <gtest/gtest.h>

#include <cstring>

#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/framework/testing/recording_plugin.h"
#include "derivuz/kyt_sdk/interface/server_api/testing/polling_game.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_report.h"
#include "derivuz/kyt_sdk/plugins/reports/game_session_plugin.h"
#include "derivuz/kyt_sdk/plugins/reports/wlax_plugin.h"
#include "derivuz/kyt_sdk/plugins/safe_mode/safemode_plugin.h"
#include "derivuz/kyt_sdk/plugins/ticket/ticket_plugin.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/picture/picture_check_plugin.h"
#include "derivuz/kyt_sdk/uic/uic_plugin.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"
#include "include/kyt_sdk/module.h"
#include "testing/files/vocabulary_writer.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;
using namespace std::chrono_literals;

// The account is whole, unlike the texts around it, so that a message can be matched to its
// player.
constexpr YufSdkAccount kAnn = {"Ann", 6, 1, 1234, 5};

// Returns a record about Ann in which no text has a NUL. It has memory of exactly its size, so that
// a sanitiser sees who reads behind its end.
template <class Record>
std::unique_ptr<Record> without_nul() {
  // Fills the numbers with the same bytes as the texts, so a test must set those that matter to
  // it. The account is put back afterwards, in records that have one.
  auto record = std::make_unique<Record>();
  memset(record.get(), 'x', sizeof(Record));
  if constexpr (requires { record->account; }) record->account = kAnn;
  return record;
}

std::string xs(size_t count) { return std::string(count, 'x'); }
// A text goes with a length that counts its NUL: for "abc", the length is 4, and four bytes
// follow.
std::string text_on_wire(const std::string& text) { return u32(text.size() + 1) + text + u8(0); }

// Global, as a callback is a plain function and has no other place to write to. Two calls leave
// two letters, so a comparison with "a" shows both which callback ran and that it ran once.
std::string called;  // the names of the callbacks that were called

// Each letter makes a function with an address of its own, so a test can set two callbacks and see
// which one was kept.
template <char kName, class Record>
int32_t callback(const Record*) {
  called += kName;
  return 0;
}

using FeatureObjects = PollingGame;

// Each function has its own way to say that the library isn't running: 3, 2 or a null object. The
// records here are valid, so the answers can't come from a missing one.
TEST_F(FeatureObjects, NeedARunningLibrary) {
  in_fresh_process([] {
    KytSdkFramework::set_init_succ(false);
    EXPECT_EQ(__yuf_sdk_server_init_game_event(), 3);
    EXPECT_EQ(__yuf_sdk_server_init_game_session(), 3);
    EXPECT_EQ(__yuf_sdk_server_init_light_feature(), 3);
    EXPECT_EQ(__yuf_sdk_server_init_ticket(), 3);
    EXPECT_EQ(__yuf_sdk_server_get_safe_mode_object(), nullptr);
    EXPECT_EQ(__yuf_sdk_server_get_uic_picture_check_object(), nullptr);
    EXPECT_EQ(__yuf_sdk_server_get_uic_batch_multi_text_object(), nullptr);

    YufSdkTicket ticket;
    EXPECT_EQ(__yuf_sdk_server_get_ticket(&kAnn, &ticket), 2);
    EXPECT_EQ(__yuf_sdk_server_report_game_event(without_nul<YufSdkGameEvent>().get()), 3);
    EXPECT_EQ(__yuf_sdk_server_report_game_session(without_nul<YufSdkGameSessionInfo>().get()), 2);
  });
}

// A null pointer gives -1, except for the session, where it gives 1. In the functions with several
// pointers, each is left out once while the others are valid.
TEST_F(FeatureObjects, NeedTheirRecords) {
  YufSdkTicket ticket;
  const YufSdkLightFeatureRequest request = {};
  const auto response = std::make_unique<YufSdkLightFeatureResponse>();
  EXPECT_EQ(__yuf_sdk_server_report_game_event(nullptr), -1);
  EXPECT_EQ(__yuf_sdk_server_report_game_session(nullptr), 1);
  EXPECT_EQ(__yuf_sdk_server_get_ticket(nullptr, &ticket), -1);
  EXPECT_EQ(__yuf_sdk_server_get_ticket(&kAnn, nullptr), -1);
  EXPECT_EQ(__yuf_sdk_server_get_light_feature(nullptr, &request, response.get()), -1);
  EXPECT_EQ(__yuf_sdk_server_get_light_feature(&kAnn, nullptr, response.get()), -1);
  EXPECT_EQ(__yuf_sdk_server_get_light_feature(&kAnn, &request, nullptr), -1);
}

TEST_F(FeatureObjects, CutAnEventAtItsArrays) {
  play([&] {
    KytSdkWlaxPlugin::instance();  // registers the plugin
    const auto event = without_nul<YufSdkGameEvent>();
    EXPECT_EQ(__yuf_sdk_server_init_game_event(), 0);
    EXPECT_EQ(__yuf_sdk_server_report_game_event(event.get()), 0);
    // Both texts lose a character to the NUL that they lack: 32768 bytes of the log become 32767
    // characters.
    EXPECT_EQ(at_backend().at(0).body, text_on_wire(xs(64)) + text_on_wire(xs(32767)) + zeros(32));
    // The last byte is still there, so the NUL was written to a copy and not to the game's record.
    EXPECT_EQ(event->log_buf[32767], 'x');
  });
}

TEST_F(FeatureObjects, CutASessionAtItsArrays) {
  play([&] {
    KytSdkGameSessionPlugin::instance();  // registers the plugin
    const auto session = without_nul<YufSdkGameSessionInfo>();
    session->trigger_type = 7;
    EXPECT_EQ(__yuf_sdk_server_init_game_session(), 0);
    EXPECT_EQ(__yuf_sdk_server_report_game_session(session.get()), 0);
    // The block of 1024 bytes has a length before it and goes whole. The texts need a NUL, and so
    // keep 63 and 1023 characters.
    EXPECT_EQ(at_backend().at(0).body, u16(0) + u16(5) + u32(0) + text_on_wire(xs(63)) + u32(1024) +
                                           xs(1024) + u16(7) + xs(1023) + u8(0));
  });
}

// Puts a module in the place of the real feature, which checks what it is asked and answers with a
// length and a result that the test chooses.
TEST_F(FeatureObjects, TakeALightFeatureThatTheResponseHolds) {
  struct Module : RecordingPlugin {
    using RecordingPlugin::RecordingPlugin;
    int32_t on_client_msg(void* message) override {
      const auto& request = *static_cast<kytsdk_so::LightFeaturePluginMsg*>(message);
      EXPECT_EQ(request.client_version, xs(255));
      LightFeatureBuf& feature = *request.feature_buf;
      // On the way in, the two lengths tell the module how much room it has. On the way out,
      // data_len is the length of what it wrote.
      EXPECT_EQ(+feature.name_len, 255u);
      EXPECT_EQ(+feature.data_len, 131071u);
      // Writes one byte of each array. The comparison below then shows that the function cleared
      // the others, as the response was full of x before.
      feature.feature_name[0] = 'n';
      feature.feature_data[0] = 'd';
      feature.data_len = length;
      feature.data_crc = 7;
      return result;
    }
    uint32_t length = 0;
  };
  // The response has room for 131072 bytes, so that length passes and one more gives -1. An error
  // of the module's own, 9 here, comes to the game as 2.
  const struct {
    uint32_t length;
    int32_t modules_answer;
    int32_t result;
  } kCases[] = {{1, 0, 0}, {131072, 0, 0}, {131073, 0, -1}, {1, 9, 2}};
  play([&] {
    // Made for the id of the light feature, so the library's question goes to this module.
    Module module(KytSdkPluginId::kLightFeature);
    EXPECT_EQ(__yuf_sdk_server_init_light_feature(), 0);
    for (const auto& c : kCases) {
      module.length = c.length;
      module.result = c.modules_answer;
      const auto response = without_nul<YufSdkLightFeatureResponse>();
      const auto request = without_nul<YufSdkLightFeatureRequest>();
      EXPECT_EQ(__yuf_sdk_server_get_light_feature(&kAnn, request.get(), response.get()), c.result);
      const auto expected = std::make_unique<YufSdkLightFeatureResponse>();
      // For a failure, `expected` stays all zeros: the game must not find old bytes or half an
      // answer in its response.
      if (c.result == 0) *expected = {c.length, {'d'}, "n", 7};
      EXPECT_EQ(memcmp(response.get(), expected.get(), sizeof(*expected)), 0) << c.length;
    }
  });
}

// A ticket is reported to the checker if its player is on a PC. With the interface closed, there
// is neither a ticket nor a report.
TEST_F(FeatureObjects, ReportTheTicketThatAPcPlayerGets) {
  play([&] {
    constexpr YufSdkAccount kAtPc = {"Ann", 6, 2, 1234, 5};
    // Written before the plugin is set up by the call of init below.
    std::ofstream(root_.path() + "/kytsdk_keys.txt") << "ticket_mask 5A\n";
    KytSdkTicketPlugin::instance();  // registers the plugin
    YufSdkTicket ticket;
    EXPECT_EQ(__yuf_sdk_server_init_ticket(), 0);
    EXPECT_EQ(__yuf_sdk_server_get_ticket(&kAtPc, &ticket), 0);
    // The ticket as a text with its length, then the length that the game's record has.
    const std::string item = text_on_wire(ticket.ticket) + u32(ticket.ticket_len);
    constexpr auto kType = static_cast<uint32_t>(KytSdkIntegrateCheckTool::ServerInfo::kTicket);
    constexpr size_t kPackageHead = 20;
    // The report's content starts right behind the head with its type and its length, so the whole
    // sequence must be found at 20.
    EXPECT_EQ(fetch().at(0).find(u32(kType) + u32(item.size()) + item), kPackageHead);

    configure([](Config& c) { c.base_config_.close_interf_value_ = kInterfaceTicket; });
    // The call still succeeds, but the ticket from above is wiped: the record's 1028 bytes are
    // zeros. A game that looks at the result alone doesn't notice the closed interface.
    EXPECT_EQ(__yuf_sdk_server_get_ticket(&kAtPc, &ticket), 0);
    EXPECT_EQ(std::string(reinterpret_cast<char*>(&ticket), sizeof(ticket)), zeros(1028));
    EXPECT_EQ(fetch(), Packets{});
  });
}

// Goes through the order that the game must keep: first the callback, then the request. Before
// that, answers from the backend are dropped and requests refused.
TEST_F(FeatureObjects, AskForSafeModeOnceThereIsACallback) {
  play([&] {
    SafemodePlugin::instance();  // registers the plugin
    const auto* const safe_mode = __yuf_sdk_server_get_safe_mode_object();
    const auto request = without_nul<YufSdkGetSafeModeUpdateRequest>();
    const WireMessage status = {
        .command = commands::kSafeModeStatus, .body = zeros(42), .player = WirePlayer{"Ann"}};
    send_down(status);  // is lost, as there is no callback yet
    EXPECT_EQ(safe_mode->set_safe_mode_result_callback(nullptr), -1);
    // The same request succeeds below, so it was refused for the missing callback alone.
    EXPECT_EQ(safe_mode->get_safe_mode_update_info(request.get()), -1);

    EXPECT_EQ(safe_mode->set_safe_mode_result_callback(callback<'a'>), 0);
    // Returns 0, though the first callback stays in place.
    EXPECT_EQ(safe_mode->set_safe_mode_result_callback(callback<'b'>), 0);
    EXPECT_EQ(safe_mode->get_safe_mode_update_info(nullptr), -1);
    EXPECT_EQ(safe_mode->get_safe_mode_update_info(request.get()), 0);
    // The same layout as that of a session: the short text and the last one are cut for a NUL, and
    // the block of 1024 bytes goes whole.
    EXPECT_EQ(at_backend().back().body, u16(0) + u16(5) + u32(0) + text_on_wire(xs(63)) +
                                            u32(1024) + xs(1024) + xs(1023) + u8(0));
    send_down(status);
    // One letter means one call: the status that was sent before there was a callback isn't
    // delivered later.
    EXPECT_EQ(called, "a");
  });
}

TEST_F(FeatureObjects, CutAPictureAtItsArrays) {
  play([&] {
    auto& plugin = KytSdkUicPictureCheckPlugin::instance();
    const auto* const pictures = __yuf_sdk_server_get_uic_picture_check_object();
    EXPECT_EQ(pictures->set_recv_uic_picture_check_result_callback(nullptr), -1);
    EXPECT_EQ(pictures->set_recv_uic_picture_check_result_callback(callback<'a'>), 0);
    EXPECT_EQ(pictures->set_recv_uic_picture_check_result_callback(callback<'b'>), 0);
    EXPECT_EQ(pictures->uic_picture_check(nullptr), -1);

    // The numbers below are all different, so that a mix-up of two members would show in the
    // message.
    const auto picture = without_nul<YufSdkUicPictureCheckInfo>();
    picture->channel_id = 8;
    picture->role_id = 9;
    picture->role_level = 10;
    picture->scene_id = 11;
    picture->callback_data_len = 1024;
    // The callback data may have 1023 bytes at most. The longer data is refused, not cut as the
    // texts are.
    EXPECT_EQ(pictures->uic_picture_check(picture.get()), 1);
    picture->callback_data_len = 1023;
    EXPECT_EQ(pictures->uic_picture_check(picture.get()), 0);

    const WireMessage heard = at_backend().at(0);
    // The channel and the role, 8 and 9, travel with the player and not in the message's body.
    EXPECT_EQ(heard.player, (WirePlayer{"Ann", 6, 1, 1234, 5, 8, 9}));
    const auto request = std::make_unique<UicCheckReq>();
    ASSERT_EQ(request->unpack_from_buffer(heard.body.data(), heard.body.size(), nullptr), 0);
    EXPECT_EQ(+request->comm_head_.scene_id_, 11u);
    EXPECT_EQ(+request->user_data_.send_account_.role_level_, 10u);
    EXPECT_EQ(request->user_data_.send_account_.role_name_, xs(1023));
    EXPECT_EQ(request->busi_data_.pic_list_[0].pic_url_, xs(1023));
    EXPECT_EQ(request->other_data_.other_, xs(1023));

    // The test sends no answer from the backend. After a minute, proc() gives up waiting and calls
    // the game with a verdict of its own, which shows that the first callback is the one in use.
    clock_.advance(1min);
    plugin.proc();
    EXPECT_EQ(called, "a") << "the verdict that comes at the time-out";
  });
}

TEST_F(FeatureObjects, CarryOneToTenTextsCutAtTheirArrays) {
  play([&] {
    write_vocabulary("vocabulary.txt", "12 bad 1\n");
    auto& plugin = KytSdkUicPlugin::instance();
    const auto* const batch = __yuf_sdk_server_get_uic_batch_multi_text_object();
    EXPECT_EQ(batch->set_recv_batch_multi_text_result_callback(nullptr), -1);
    EXPECT_EQ(batch->set_recv_batch_multi_text_result_callback(callback<'a'>), 0);
    EXPECT_EQ(batch->set_recv_batch_multi_text_result_callback(callback<'b'>), 0);
    EXPECT_EQ(batch->judge_batch_multi_text(nullptr), -1);

    const auto texts = without_nul<YufSdkBatchMultiTextInputInfo>();
    texts->channel_id = 8;
    texts->role_id = 9;
    // The first item is left out, so its texts stay without a NUL. The other nine have short texts
    // and their index as the scene, which tells them apart in the message.
    for (uint32_t i = 1; i < 10; ++i)
      texts->multi_text_array[i] = {i, "text", "title", "intro", 4, "more"};
    // 0 and 11 are refused with 2 and send nothing, so the first message at the backend is the one
    // with ten texts.
    for (const uint32_t count : {0, 11, 10}) {
      texts->multi_text_cnt = count;
      EXPECT_EQ(batch->judge_batch_multi_text(texts.get()), count == 10 ? 0 : 2);
    }

    const WireMessage heard = at_backend().at(0);
    EXPECT_EQ(heard.player, (WirePlayer{"Ann", 6, 1, 1234, 5, 8, 9}));
    sec_pb_proto::SdkUicBatchMultiTextReqV5 request;
    ASSERT_TRUE(request.ParseFromString(heard.body));
    EXPECT_EQ(request.account_().send_account_().role_name_(), xs(1023));
    const auto texts_of = [&](int index) {
      const auto& item = request.busi_data_().multi_data_().at(index);
      return Packets{item.text_(), item.title_(), item.introduction_(), item.extra_data_()};
    };
    // The item without NULs is cut at each array, so no text runs on into the next one. The last
    // item shows that ten are carried, and that short texts stay as they are.
    EXPECT_EQ(texts_of(0), (Packets{xs(14999), xs(299), xs(999), xs(4094)}));
    EXPECT_EQ(texts_of(9), (Packets{"text", "title", "intro", "more"}));
    EXPECT_EQ(request.busi_data_().multi_data_(9).scene_id_(), 9u);
    EXPECT_EQ(request.busi_data_().multi_data_(9).language_(), 4u);

    // As with a picture, the backend gives no answer, and the verdict at the time-out reaches the
    // first callback.
    clock_.advance(1min);
    plugin.proc();
    EXPECT_EQ(called, "a") << "the verdict that comes at the time-out";
    plugin.finish();
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
