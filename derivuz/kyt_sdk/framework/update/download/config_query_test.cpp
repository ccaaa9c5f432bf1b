#include "derivuz/kyt_sdk/framework/update/download/config_query.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>

#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/testing/data_proxy.h"
#include "testing/backend/file_announcer.h"
#include "testing/backend/wire_bytes.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

struct Query {
  Query() {
    KytSdkFramework::set_game_id(1234);
    use_data_proxy(backend.ip());
  }
  void put(const std::string& name) {
    write_files(KytSdkFileUtility::kConfigFolder, {{name, name}});
    EXPECT_TRUE(known.adopt(name, id_of(name)));
  }
  bool lists_files() { return check_if_need_update_cfg(known, response.get()); }

  const TempRoot root;
  StandInBackend backend;
  KnownFiles known;
  const std::unique_ptr<ConfigQueryRsp> response = std::make_unique<ConfigQueryRsp>();
};

TEST(ConfigQuery, TellsTheBackendWhoAsksAndWhichFilesThereAre) {
  in_fresh_process([] {
    Query query;
    HttpServer web;
    const FileAnnouncer files(query.backend, web);
    query.put("there");
    query.put("gone");
    std::filesystem::remove(query.root.path() + "/TEMP/kytsdk_cfg/gone");
    EXPECT_FALSE(query.lists_files());

    const WireMessage asked = query.backend.wait_for_messages(1).at(0);
    EXPECT_EQ(asked.command, 55450000u);
    EXPECT_EQ(asked.receiver, (WireService{5545, 0}));
    EXPECT_EQ(asked.proxy.type, 20039);
    EXPECT_EQ(asked.app_id, 1234u);
    EXPECT_EQ(KytSdkSelfSvcInfo::instance().local_ip_text(), "127.0.0.1");
    WireWriter body;
    body.number(1u).number(1234u).number(0u).number(asked.uin);
    body.record_text(R"({"IP":"127.0.0.1","cfg_type":1001,"process_name":"framework_test"})");
    body.number(uint8_t{1}).number(2u);
    body.record_text("gone").record_text("").record_text("there").record_text(id_of("there"));
    EXPECT_EQ(asked.body, body.take());

    for (int i = 0; i < 200; ++i) query.put(std::to_string(i));
    query.lists_files();
    EXPECT_EQ(files.queries().at(1).size(), 128u);
  });
}

TEST(ConfigQuery, TakesOnlyAGoodReply) {
  using enum KytSdkStatId;
  static constexpr struct {
    const char* behaviour;
    uint32_t command, result, echo_id_off_by;
    size_t files;
    std::optional<KytSdkStatId> failure;
  } kCases[] = {
      {"as many files as there may be", 55450001, 0, 0, 128, {}},
      {"one more", 55450001, 0, 0, 129, kQueriesUnanswered},
      {"another command", 55450002, 0, 0, 1, kQueriesUnanswered},
      {"a refusal", 55450001, 7, 0, 1, kQueriesRefused},
      {"the reply to another query", 55450001, 0, 1, 1, kQueryRepliesStale},
  };
  in_fresh_process([] {
    Query query;
    const LogLines log;
    for (const auto& c : kCases) {
      SCOPED_TRACE(c.behaviour);
      KytSdkReporter::instance().take_values();
      query.backend.answer(FileAnnouncer::kQuery, [c](const WireMessage& asked) {
        const std::vector<FileAnnouncer::File> files(c.files, {"name", "id", "url"});
        const auto body = FileAnnouncer::reply_body(c.result, asked.uin + c.echo_id_off_by, files);
        return asked.reply(c.command, body).encode();
      });
      EXPECT_EQ(query.lists_files(), !c.failure);
      if (c.failure) {
        EXPECT_EQ(KytSdkReporter::instance().value(*c.failure, 1234), 1u);
      }
    }
    // -7 stands for the reply with too many files. The wait for it must leave errno at 0.
    EXPECT_NE(log.text().find("recv pkg error, ret: -7, error: 0|"), std::string::npos)
        << log.text();
    query.backend.stop();
    EXPECT_FALSE(query.lists_files());
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
