// A game in C uses each of the smaller features, with a backend that answers every question.
#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/safemode.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/verification.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/player_query.ksb.h"
#include "testing/backend/packed_record.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"

namespace {

namespace commands = kyt_sdk_impl::commands;

template <class Record>
std::string reply(const WireMessage& asked, uint32_t command, const Record& record) {
  return asked.reply(command, packed_record(record)).encode();
}

void answer_all(StandInBackend& backend) {
  backend.answer(commands::kForwardedFrame, [](const WireMessage& asked) {
    GameQueryRsp answer{};
    answer.query_value_ = 42;
    return reply(asked, commands::kDataQueryReply, answer);
  });
  backend.answer(commands::kProfileRequest, [](const WireMessage& asked) {
    return reply(asked, commands::kProfileReply,
                 AppCmdRsp{{}, unpacked_record<AppCmdReq>(asked.body).head_, {{}, "kind", 4}});
  });
  backend.answer(commands::kPictureRequest, [](const WireMessage& asked) {
    UicCheckBatchRsp verdict{};
    strcpy(verdict.callbackdata_,
           unpacked_record<UicCheckReq>(asked.body).other_data_.callbackdata_);
    verdict.pic_result_cnt_ = 1;
    verdict.pic_result_list_[0].image_type_ = 20002;
    return reply(asked, commands::kPictureReply, verdict);
  });
  backend.answer(commands::kSafeModePageRequest, [](const WireMessage& asked) {
    return reply(asked, commands::kSafeModePageReply,
                 SafemodeVerifyUrlRsp{{}, 0, 0, 0, "trace", 0, 0, "http://v", {}}) +
           reply(asked, commands::kSafeModeResult,
                 SafemodeVerifyResultRsp{{}, 0, 0, 0, "trace", 0, 1, {}}) +
           reply(asked, commands::kSafeModeStatus, RspSafemodeStatus{{}, 0, 0, 0, 2, 0, 0, {}, {}});
  });
  backend.answer(commands::kVerifyMethodsRequest, [](const WireMessage& asked) {
    return reply(asked, commands::kVerifyMethodsReply,
                 VerifyMethodRsp{{}, 0, 0, {}, 0, 0, {}, 0, 0, 4, "sure", 0, {}}) +
           reply(asked, commands::kVerifyResult,
                 VerifyResultRsp{{}, 0, 0, {}, 0, 3, 0, 0, {}, 0, {}});
  });
  backend.answer(commands::kManageUrlRequest, [](const WireMessage& asked) {
    return reply(asked, commands::kManageUrlReply, ManageUrlRsp{{}, 0, 0, {}, 0, 4, 0, {}});
  });
}

TEST(Features, WorkWhileTheLibraryRunsAndRefuseAfterwards) {
  const TempRoot root;
  write_vocabulary("vocabulary.txt", "12 bad 1\n");
  std::ofstream(root.path() + "/kytsdk_keys.txt") << "ticket_mask 5A\n";
  // A busy machine may need more time for an answer than the default settings give it.
  std::ofstream(root.path() + "/TEMP/kytsdk_cfg/kyt_sdk_conf.xml")
      << "<Config><uidc_config_><req_timeout_>20000</req_timeout_></uidc_config_></Config>";
  StandInBackend backend;
  answer_all(backend);

  const GameRun run = run_game({FEATURES_GAME, backend.ip()}, kSmallStack);
  EXPECT_EQ(run.exit_code, 0);
  EXPECT_EQ(run.output,
            " event:0 session:0 transfer:0 ticket:0=105 query:0=42 profile:0=kind category:7"
            " picture:0=20002 self:502 self:0 page:0=http://v=1=2 old_page:0=http://v=1=12345"
            " limit:0=sure=3 manage:0=4 old_limit:0 old_manage:0\n"
            " event:3 session:2 transfer:3 ticket:2=0 query:3 profile:3 category:7"
            " picture:3 self:503 self:503 page:2 old_page:2"
            " limit:2 manage:2 old_limit:0 old_manage:0\n");

  std::multiset<uint32_t> heard;
  for (const WireMessage& message : backend.wait_for_messages(0)) heard.insert(message.command);
  for (const uint32_t unanswered :
       {commands::kEvent, commands::kGameSession, commands::kDirectTrans, commands::kTicket})
    EXPECT_EQ(heard.count(unanswered), 1u) << unanswered;
  EXPECT_TRUE(backend.faults().empty());
}

}  // namespace
