// Games in Go and in JavaScript use the library, and the backend gets what they send.
#include <set>
#include <vector>

#include "derivuz/kyt_sdk/library/testing/game_and_backend.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/user.ksb.h"
#include "testing/backend/file_announcer.h"
#include "testing/backend/packed_record.h"

namespace {

using namespace kyt_sdk_impl::commands;

class OtherLanguage : public game_and_backend::GameAndBackend {
 protected:
  OtherLanguage() {
    write_operators_file();  // these games have no token
    std::ofstream("kytsdk_keys.txt") << "ticket_mask 5A\n";
    write_vocabulary("vocabulary.txt", "12 bad 1\n");
    put_in_folder(
        {{"light_feature.so", built_module("light_feature")},
         {"feature.bin", "123456789"},
         {"uidc.so", built_module("user_profile")},
         {"kyt_sdk_conf.xml",
          config_with({{"light_feature", "light_feature.so", "feature.bin"}, {"uidc", "uidc.so"}},
                      "<log_config_><log_level_>3</log_level_></log_config_>")}});
  }

  // Returns what the program prints.
  std::string run(const std::string& program, const std::string& arguments = "") {
    const GameRun run = run_game({HOST_LAUNCHER, program, arguments});
    EXPECT_EQ(run.exit_code, 0);
    EXPECT_TRUE(backend_.faults().empty());
    return run.output;
  }

  // Waits until the backend has `count` messages with this command, and returns them. If they don't
  // come, the test fails, and empty messages take the place of the missing ones.
  std::vector<WireMessage> heard(uint32_t command, size_t count = 1) {
    std::vector<WireMessage> found;
    EXPECT_TRUE(eventually([&] {
      found.clear();
      for (const WireMessage& message : backend_.wait_for_messages(0))
        if (message.command == command) found.push_back(message);
      return found.size() >= count;
    })) << command;
    if (found.size() < count) found.resize(count);
    return found;
  }

  bool logged(const std::string& line) {
    for (const auto& [name, content] : files_in("C:\\TEMP"))
      if (name.ends_with(".log") && content.find(line) != std::string::npos) return true;
    return false;
  }
};

using GoGame = OtherLanguage;
using NodeGame = OtherLanguage;

// Returns what the request says about the player who has written the text.
std::string writer_of(const UicCheckReq& request) {
  const UicAccount& writer = request.user_data_.send_account_;
  return std::string(writer.account_) + " " + writer.role_name_ + " level " +
         std::to_string(writer.role_level_) + " scene " +
         std::to_string(request.comm_head_.scene_id_);
}

TEST_F(GoGame, IsLoggedWithTheNameOfTheFunctionThatStartsIt) {
  EXPECT_EQ(run(GO_GAME, "public"), "0 -1 0 5043051 0 2");
  EXPECT_TRUE(logged("[go_yufsdk_vaj_init] [CheckPoint], yuf_sdk_init successful, game_id=1234"));
  EXPECT_EQ(run(GO_GAME, "asia"), "0 -1 0 5043051 0 2");
  EXPECT_TRUE(logged("[go_yufsdk_vaj_init_asia] [CheckPoint], yuf_sdk_init successful"));
}

TEST_F(GoGame, GetsNothingBeforeTheStart) {
  EXPECT_EQ(run(GO_GAME, "early"),
            "2 2 2 2 2 2 2 2 add:2 tick:2 packet:2 event:2 feature:2 del:2 ticket:2=105,0"
            " name:2=a bad one,9,0,0 name:2=a bad one,9,0,0 name:2=a bad one,9,0,0"
            " chat:2 text:2 picture:2 profile:2 category:2");
}

TEST_F(GoGame, HasEachArgumentReachItsPlace) {
  EXPECT_EQ(run(GO_GAME, "right"),
            "0 0 0 0 0 0 0 0 add:0 tick:0 packet:0 event:0 feature:0=example,123456789,cbf43926"
            " del:0 ticket:0=105,1"
            " name:0=a *** one,10,2,12 name:0=a bad one,10,2,12 name:0=a bad one,10,0,0"
            " chat:0 text:0 picture:0 profile:0 category:61");

  const WirePlayer ann = {"Ann", 6, 1, 1234, 5, 8, (1ull << 40) + 9};
  for (const uint32_t command :
       {kAddUser, kTickUser, kChannelData, kEvent, kDeleteUser, kProfileRequest, kPictureRequest})
    EXPECT_EQ(heard(command)[0].player, ann) << command;

  const auto login = unpacked_record<AddUserReq>(heard(kAddUser)[0].body);
  EXPECT_EQ(login.client_ip_, 0xC0A80017);
  EXPECT_STREQ(login.player_name_, "Brave");
  const auto tick = unpacked_record<TickUserReq>(heard(kTickUser)[0].body);
  EXPECT_EQ(tick.client_ip_, 0xC0A80018);
  EXPECT_STREQ(tick.player_name_, "Braver");
  EXPECT_TRUE(heard(kChannelData)[0].body.ends_with("hello"));
  const std::string event = heard(kEvent)[0].body;
  EXPECT_NE(event.find("ann|bob", event.find("trade")), std::string::npos);

  const auto chat = unpacked_record<UicCheckReq>(heard(kTextRequest, 2)[0].body);
  EXPECT_EQ(writer_of(chat), "Ann Brave level 25 scene 21");
  EXPECT_STREQ(chat.user_data_.send_account_.role_id_, "24");
  EXPECT_EQ(chat.user_data_.send_account_.channel_id_, 22u);
  EXPECT_STREQ(chat.busi_data_.text_list_[0].text_, "my chat");
  EXPECT_STREQ(chat.busi_data_.text_list_[0].punish_key_, "door_level_=3");
  EXPECT_EQ(chat.busi_data_.text_list_[0].text_language_, 1u);
  EXPECT_STREQ(chat.other_data_.other_, "game");

  const auto text = unpacked_record<UicCheckReq>(heard(kTextRequest, 2)[1].body);
  EXPECT_EQ(writer_of(text), "Ann Brave level 32 scene 31");
  EXPECT_STREQ(text.user_data_.send_account_.role_pic_url_, "http://head");
  EXPECT_STREQ(text.busi_data_.text_list_[0].text_, "my text");
  EXPECT_EQ(text.busi_data_.text_list_[0].text_language_, 4u);
  EXPECT_STREQ(text.other_data_.other_, "extra");

  const auto picture = unpacked_record<UicCheckReq>(heard(kPictureRequest)[0].body);
  EXPECT_EQ(writer_of(picture), "Ann Brave level 42 scene 41");
  EXPECT_STREQ(picture.busi_data_.pic_list_[0].pic_url_, "http://picture");
  EXPECT_EQ(picture.busi_data_.pic_list_[0].pic_scene_, 43u);
}

TEST_F(GoGame, IsRefusedWhatIsTooLongTooShortOrMissing) {
  EXPECT_EQ(run(GO_GAME, "wrong"),
            "0 0 0 0 0 0 0 0 add:1 tick:1 packet:1 event:1 feature:1 del:1 ticket:1=0,104"
            " feature:2 picture:1 profile:1 category:9 null: 1 1 1 1 1 1 1 nobody:0 long:0");
  std::set<std::string> gone;
  for (const WireMessage& logout : heard(kDeleteUser, 2))
    gone.insert(logout.player.value().account);
  EXPECT_EQ(gone, (std::set<std::string>{"", std::string(64, 'a')}));
}

TEST_F(GoGame, HasEveryLaterAnswerDroppedAndLogged) {
  backend_.answer(kAddUser, [](const WireMessage& login) {
    SendToSdk data{};
    data.to_busi_id_ = data.data_len_ = 1;
    return login.reply(kDataForClient, packed_record(data)).encode();
  });
  backend_.answer(kPictureRequest, [](const WireMessage& asked) {
    UicCheckBatchRsp verdict{};
    strcpy(verdict.callbackdata_,
           unpacked_record<UicCheckReq>(asked.body).other_data_.callbackdata_);
    verdict.pic_result_cnt_ = 1;
    return asked.reply(kPictureReply, packed_record(verdict)).encode();
  });
  // The backend doesn't answer the texts, so these verdicts come when the time is over.
  EXPECT_EQ(run(GO_GAME, "chat 'uic chat interf callback fail,go support not open!'"),
            " init:0 chat:0");
  EXPECT_EQ(run(GO_GAME, "text 'uic text interf callback fail, go support not open!'"),
            " init:0 text:0");
  EXPECT_TRUE(run(GO_GAME,
                  "right 'send anti data fail,go support not open!'"
                  " 'uic pic interf callback fail,go support not open!'"
                  " 'uidc interf callback fail,go support not open!'")
                  .ends_with("category:61"));
}

TEST_F(GoGame, OfTheExamplesRuns) {
  EXPECT_EQ(run(GO_SERVER),
            "Ann logs in\nAnn's phone has sent a packet. I pass it up\nAnn leaves\n");
  for (const uint32_t command : {kAddUser, kChannelData, kDeleteUser})
    EXPECT_EQ(heard(command)[0].player.value().account, "Ann");
}

TEST_F(NodeGame, StartsAndUnloadsInEachArea) {
  const std::string game = NODE_GAME " " NODE_EXAMPLE "/kyt_sdk.node ";
  EXPECT_EQ(run("node", game + "init"), "0 -1 -1 0 0\n");
  EXPECT_TRUE(logged("[yuf_sdk_init_with_vaj_interf] [CheckPoint], yuf_sdk_init successful"));
  EXPECT_EQ(run("node", game + "initAsia"), "0 -1 -1 0 0\n");
  EXPECT_TRUE(logged("[yuf_sdk_init_with_vaj_interf_asia] [CheckPoint], yuf_sdk_init successful"));
  EXPECT_TRUE(logged("kyt_sdk_release_busi_interf unload, ret: 0"));
}

// Node.js contains an OpenSSL of its own, and the library uses that one's functions instead of
// those of the system's OpenSSL.
TEST_F(NodeGame, DownloadsOverHttps) {
  HttpServer web(HttpServer::kHttps);
  web.trust();
  FileAnnouncer files(backend_, web);
  files.announce("news.txt", "a file from afar");
  EXPECT_EQ(run("node", NODE_GAME " " NODE_EXAMPLE "/kyt_sdk.node init TEMP/kytsdk_cfg/news.txt"),
            "0 -1 -1 0 a file from afar 0\n");
}

TEST_F(NodeGame, OfTheExamplesRuns) {
  EXPECT_EQ(run("node", NODE_EXAMPLE "/node_server.js"),
            "The library runs\nThe game is over\nThe library has stopped\n");
  heard(kTokenReport);
}

TEST_F(OtherLanguage, ExamplesSayWhatIsMissing) {
  const auto expect = [](int exit_code, const std::string& text) {
    for (const char* example : {GO_SERVER, "node " NODE_EXAMPLE "/node_server.js"}) {
      const GameRun run = run_game({HOST_LAUNCHER, example, "2>&1"});
      EXPECT_EQ(run.exit_code, exit_code) << example;
      EXPECT_NE(run.output.find(text), std::string::npos) << run.output;
    }
  };
  backend_.stop();
  expect(0, "No backend answers");
  std::filesystem::remove("kyt_sdk_local_conf.xml");
  expect(1, "names game, token and backend");
}

}  // namespace
