/*
 * Plays both sides of the picture check: the game, which hands in pictures and hears verdicts in a
 * callback, and the backend, whose reply records are fed into the receiving side. A test takes the
 * request that was sent, draws the key from it, and then answers it, answers it wrongly or lets
 * its time run out. The callbacks note what they get with hear(), and heard() hands over what has
 * been noted since it was last asked, so the order of the steps matters.
 */
#include "derivuz/kyt_sdk/interface/features/checks/picture_check.h"

#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"
#include "derivuz/kyt_sdk/uic/backend/check_request.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;

// The callback data is read by its length. If it is empty, the noted text starts with the space
// that follows it, as in " 0 backend timeout 100".
int32_t on_verdict(const KytSdkPictureCheckResult* verdict) {
  return hear(
      std::string(static_cast<const char*>(verdict->callback_data), verdict->callback_data_len),
      verdict->error_code, verdict->error_msg, verdict->label);
}
constexpr KytSdkPictureCheckInitInfo kGameCallbacks = {on_verdict};

// The record only points to the callback data, so that text has to outlive the call of
// check_picture. The tests pass literals.
KytSdkPictureCheckInfo picture_of(std::string_view callback_data) {
  return {.account = kAnn,
          .scene_id = 11,
          .role_level = 12,
          .role_name_len = 0,
          .role_name = nullptr,
          .head_pic_url = nullptr,
          .pic_url = "http://p/1.png",
          .pic_type = 13,
          .extra_data_len = 0,
          .extra_data = nullptr,
          .callback_data_len = static_cast<uint16_t>(callback_data.size()),
          .callback_data = callback_data.data()};
}

int32_t check(const KytSdkPictureCheckInfo& picture) {
  return kyt_sdk_get_picture_check_interf(&kGameCallbacks)->check_picture(&picture);
}

// Has the picture checked, and returns the key of the request: a text that the backend's reply has
// to repeat, since the library finds the request by it.
std::string key_of(const KytSdkPictureCheckInfo& picture) {
  EXPECT_EQ(check(picture), 0);
  return unpacked_record<UicCheckReq>(take_sent_messages().at(0).body).other_data_.callbackdata_;
}

// The frame names kAnn whatever the key says, so the key alone decides which request is answered.
// With `results` 0 the first entry is still filled, but the count says that there is none.
void reply(const std::string& key, uint32_t results = 1) {
  UicCheckBatchRsp reply{};
  strcpy(reply.err_msg_, "seen");
  strcpy(reply.callbackdata_, key.c_str());
  reply.pic_result_cnt_ = results;
  reply.pic_result_list_[0].image_type_ = 20002;
  RunningFeatures::receive(commands::kPictureReply, packed_record(reply), kAnn);
}

// Each text is longer than the length beside it: "Annabel" with length 4 has to leave as "Anna",
// and "extra and more" with length 5 as "extra".
FEATURE_TEST(PictureCheck, SendsWhatTheLengthsCover) {
  KytSdkPictureCheckInfo picture = picture_of("mine");
  picture.role_name = "Annabel";
  picture.role_name_len = 4;
  picture.extra_data = "extra and more";
  picture.extra_data_len = 5;
  ASSERT_EQ(check(picture), 0);

  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "20140047 to 2014 through 20040");
  EXPECT_EQ(message.player, kAnnOnWire);
  const auto [head, users, items, other] = unpacked_record<UicCheckReq>(message.body);
  const UicAccount& sender = users.send_account_;
  hear(head.app_id_, head.version_, head.service_name_, head.scene_id_, head.rsp_type_,
       head.check_type_);
  hear(sender.account_, sender.account_type_, sender.plat_id_, sender.world_id_, sender.channel_id_,
       sender.role_id_, sender.role_level_, sender.role_name_);
  hear(items.video_cnt_, items.text_cnt_, items.pic_cnt_, items.pic_list_[0].pic_url_,
       items.pic_list_[0].pic_scene_);
  hear(other.callbackdata_, other.other_);
  // The game's own data, "mine", isn't in the key. It turns up again in the log line of the
  // callback, so the library has to keep it until the reply comes.
  const std::string key = R"({"seq_":1,"channel_id_":8,"account_type_":6,"account_":"Ann"})";
  EXPECT_EQ(heard(), (Texts{"77 20200101 comm_kyt_sdk 11 3 1", "Ann 6 1 70000 8 9 12 Anna",
                            "0 0 1 http://p/1.png 13", key + " extra"}));

  const std::string id = head.request_id_;
  EXPECT_EQ(bill(50435008), "send src pic succ|" + id + "|1|http://p/1.png|Ann|77|1|" +
                                head.event_time_ +
                                "|11|comm_kyt_sdk|20200101|3|Ann|1|0|8|9|12|Anna|70000|1|"
                                "http://p/1.png|13|" +
                                key + "|extra|4");
  reply(key);
  // This log type has nine digits, and that of the request has eight.
  EXPECT_EQ(bill(504350004), "call back pic|" + id + "|1|0|seen|20002|mine|4|1700000000000");
}

// The length counts units of the encoding: 2 covers one GBK character of two bytes, which becomes
// three bytes of UTF-8, but two UTF-16 units, which are the four bytes of "An".
FEATURE_TEST(PictureCheck, TheRolesNameTravelsAsUtf8) {
  // These 1000 bytes are 500 GBK characters. At three bytes each they would take 1500 in UTF-8,
  // more than the 1023 of the longest name here, so they travel unconverted and the check type
  // tells the backend.
  const std::string kLongGbk(1000, '\xC4');
  const struct {
    const char* what;
    int8_t encoding;
    std::string name;
    uint16_t length;
    std::string sent;
    uint32_t check_type;
  } kCases[] = {
      {"GBK", 0, "\xC4\xE3!", 2, "\xE4\xBD\xA0", 1},
      {"UTF-16, by units", 2, "A\0n\0n\0"s, 2, "An", 1},
      {"the longest", 1, std::string(1023, 'n'), 1023, std::string(1023, 'n'), 1},
      {"as it came, when UTF-8 is too long", 0, kLongGbk + "!", 1000, kLongGbk,
       kRoleNameNotConverted},
      {"in an unknown encoding", 9, "Ann", 3, "", 1},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    configure([&](Config& settings) { settings.uic_config_.user_input_code_ = c.encoding; });
    KytSdkPictureCheckInfo picture = picture_of("");
    picture.role_name = c.name.data();
    picture.role_name_len = c.length;
    ASSERT_EQ(check(picture), 0);
    const auto request = unpacked_record<UicCheckReq>(sent().body);
    EXPECT_EQ(request.user_data_.send_account_.role_name_, c.sent);
    EXPECT_EQ(uint32_t{request.comm_head_.check_type_}, c.check_type);
  }
  // Only the name that was too long counts. The one in an unknown encoding is sent empty, with the
  // usual check type.
  EXPECT_EQ(counted(KytSdkStatId::kPictureRoleNamesNotConverted), 1u);
}

// Seven pictures are handed in, and the counters at the end add up to seven callbacks: three for
// replies and four for time-outs.
FEATURE_TEST(PictureCheck, EachPictureGetsOneVerdict) {
  KytSdkPictureCheckInfo long_account = picture_of("long account");
  memset(long_account.account.account_, 'a', 64);
  reply(key_of(picture_of("once")));
  reply(key_of(long_account));
  const std::string twice = key_of(picture_of("twice"));
  const std::string late = key_of(picture_of("late"));
  std::string anothers = key_of(picture_of("another's"));
  reply(anothers.replace(anothers.find("Ann"), 3, "Bob"));
  reply(key_of(picture_of("no results")), 0);
  // Without its opening brace the key is no longer valid JSON, and the picture waits on as if
  // nobody had replied.
  reply(key_of(picture_of("broken key")).substr(1));
  wait(5999ms);
  reply(twice);
  reply(twice);
  EXPECT_EQ(heard(),
            (Texts{"once 0 seen 20002", "long account 0 seen 20002", "twice 0 seen 20002"}));

  // This completes the 6000 ms after which a waiting picture times out, so the reply to "late"
  // finds its verdict already given. The hour after it shows that no second one follows.
  wait(1ms);
  reply(late);
  wait(1h);
  const std::string timed_out = " 581 backend timeout 100";
  EXPECT_EQ(heard(), (Texts{"late" + timed_out, "another's" + timed_out, "no results" + timed_out,
                            "broken key" + timed_out}));
  EXPECT_EQ(counted(KytSdkStatId::kPictureRepliesLate), 3u);
  EXPECT_EQ(counted(KytSdkStatId::kPictureCallbacks, PictureNotice::kReply), 3u);
  EXPECT_EQ(counted(KytSdkStatId::kPictureCallbacks, PictureNotice::kTimeOut), 4u);
  EXPECT_EQ(counted(KytSdkStatId::kPictureReplyTimes, 6000), 1u) << "5999 ms are rounded up";
}

FEATURE_TEST(PictureCheck, Refusals) {
  constexpr int kRoom = 53;
  const KytSdkPictureCheckInitInfo none = {};
  EXPECT_FALSE(kyt_sdk_get_picture_check_interf(nullptr));
  EXPECT_FALSE(kyt_sdk_get_picture_check_interf(&none));
  configure([](Config& settings) {
    settings.uic_config_.pic_check_conf_.max_cache_node_cnt_ = 50;  // is rounded up to kRoom
    settings.uic_config_.v5_config_.if_open_pic_errcode_ = 0;
  });
  std::vector wrong(4, picture_of(""));
  wrong[0].pic_url = nullptr;
  // One more than the longest role name that is accepted. The pointers beside these lengths are
  // null or lead to an empty text, so the refusal has to come before any reading.
  wrong[1].role_name_len = wrong[2].extra_data_len = wrong[3].callback_data_len = 1024;
  for (const auto& picture : wrong) EXPECT_EQ(check(picture), 1);
  EXPECT_EQ(kyt_sdk_check_picture(nullptr), 1);

  for (int i = 0; i < kRoom; ++i) ASSERT_EQ(check(picture_of("")), 0);
  // All places are taken by pictures that still wait, so this one is neither sent nor given a
  // verdict later. The time-out then frees the places for the checks below.
  EXPECT_EQ(check(picture_of("one too many")), 3);
  EXPECT_EQ(take_sent_messages().size(), size_t{kRoom});
  wait(6s);
  EXPECT_EQ(heard(), Texts(kRoom, " 0 backend timeout 100")) << "with error 0, as configured";
  EXPECT_NE(bill(504350009).find("|53|581|backend timeout|100|0|"), std::string::npos);

  break_link();
  // The result is 3 as for a full table, but here the picture has already taken its place, and the
  // game still gets a time-out for it.
  EXPECT_EQ(check(picture_of("not sent")), 3);
  wait(6s);
  EXPECT_EQ(heard(), Texts{"not sent 0 backend timeout 100"});

  // The release drops the waiting picture without a verdict, even after its time has run out.
  check(picture_of("dropped"));
  release();
  wait(1h);
  EXPECT_EQ(heard(), Texts{});
}

// Three pictures time out together, but the first callback marks the library as no longer
// initialised, and the other two must then stay silent.
FEATURE_TEST(PictureCheck, TellsNothingMoreOnceAReleaseHasBegun) {
  ASSERT_EQ(yuf_sdk_picture_check_init(), 0);
  set_server_picture_callback([](auto*) {
    // Another thread would do this first in a release, and then wait for this callback to return.
    KytSdkFramework::set_init_succ(false);
    return hear("told");
  });
  for (int i = 0; i < 3; ++i) ASSERT_EQ(check(picture_of("")), 0);
  wait(6s);
  EXPECT_EQ(heard(), Texts{"told"});
}

FEATURE_TEST(PictureCheck, VerdictsGoToTheServerApiIfItHasActivatedTheCheck) {
  ASSERT_EQ(yuf_sdk_picture_check_init(), 0);
  // No callback is set yet, so this verdict is lost. It isn't kept for the callback that is set
  // next.
  reply(key_of(picture_of("to nobody")));
  set_server_picture_callback([](auto*) { return hear("server", check(picture_of("again"))); });
  reply(key_of(picture_of("")));
  EXPECT_EQ(heard(), Texts{"server 0"}) << "a callback may also have another picture checked";
}

}  // namespace
}  // namespace kyt_sdk_impl
