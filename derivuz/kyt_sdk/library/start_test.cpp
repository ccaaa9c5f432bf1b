// Every function that starts the library, each in a process of its own.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/ticket.ksb.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"

namespace {

namespace commands = kyt_sdk_impl::commands;

struct Started {
  std::string answer;  // the result, or "null" if a function that returns a table refuses to start
  int version;         // the number by which the library reports this way to start
  std::string token;   // the token that the backend gets
  bool operator==(const Started&) const = default;
};

std::ostream& operator<<(std::ostream& out, const Started& started) {
  return out << started.answer << ", version " << started.version << ", token " << started.token;
}

// The game's token fills its field, without a NUL behind it. Some functions pass on only the first
// 15 characters (interface/start/start.h).
const std::string kWhole = "a token that fills !";
const std::string kFirst15 = "a token that fi";

const struct {
  const char* function;
  Started without_file;  // without the operator's file
} kStarts[] = {
    {"kyt_sdk_init_interf", {"0", 0, kFirst15}},
    {"kyt_sdk_get_comm_interf", {"0", 0, kFirst15}},
    {"kyt_sdk_init_with_domain_interf", {"0", 2, kFirst15}},
    {"kyt_sdk_init_with_access_info_interf", {"0", 10, kWhole}},
    {"kyt_sdk_init_with_proc_interf", {"0", 3, kWhole}},
    {"kyt_sdk_init_with_domain_and_proc_interf", {"0", 6, kWhole}},
    {"kyt_sdk_init_with_access_info_and_proc_interf", {"0", 11, kWhole}},

    // Without the file, these have no token: 50431201 is KYT_SDK_INVALID_INIT_ARGUMENT.
    {"kyt_sdk_simplified_init_interf", {"50431201", 1, ""}},
    {"kyt_sdk_simplified_init_with_domain_interf", {"50431201", 4, ""}},
    {"kyt_sdk_simplified_init_with_proc_interf", {"null", 5, ""}},
    {"kyt_sdk_get_comm_interf_ex", {"null", 7, ""}},
    {"kyt_sdk_init_with_access_info_for_hopvex_interf", {"50431201", 10, ""}},
    {"yuf_sdk_init_with_vaj_interf", {"50431201", 10, ""}},
    {"yuf_sdk_init_with_vaj_interf_asia", {"50431201", 10, ""}},
    {"yufsdk_vaj_init_simple", {"50431201", 10, ""}},
    {"yufsdk_vaj_init_asia_simple", {"50431201", 10, ""}},
};

int reported_version(const std::string& root) {
  const std::string record = content_of(root + "/TEMP/kyt_sdk_init.log");
  const std::string key = "\"init_interf_version\":";
  const size_t at = record.find(key);
  return at == std::string::npos ? -1 : atoi(record.c_str() + at + key.size());
}

std::string sent_token(StandInBackend& backend) {
  for (size_t next = 0;; ++next) {
    const auto messages = backend.wait_for_messages(next + 1);
    if (messages.size() <= next) return "none came";
    if (messages[next].command != commands::kTokenReport) continue;
    AuthTokenReport report;
    const std::string& body = messages[next].body;
    EXPECT_EQ(report.unpack_from_buffer(body.data(), body.size(), nullptr), 0);
    return report.auth_token_;
  }
}

enum OperatorsFile { kNoFile, kFile };

// The game runs in the folder where the operator's file would be.
Started start(const std::string& function, OperatorsFile file) {
  const TempRoot root;
  StandInBackend backend;
  const auto before = std::filesystem::current_path();
  std::filesystem::current_path(root.path());
  if (file == kFile) {
    std::ofstream("kyt_sdk_local_conf.xml")
        << "<LocalConfig><game_id_>7</game_id_><auth_token_>the operator's</auth_token_>"
        << "<data_proxy_domain_>" << backend.ip() << "</data_proxy_domain_></LocalConfig>";
  }
  const GameRun run = run_game({START_GAME, function, backend.ip()}, kSmallStack);
  std::filesystem::current_path(before);
  EXPECT_EQ(run.exit_code, 0);
  std::istringstream answers(run.output);
  std::string answer, second, after_release;
  answers >> answer >> second >> after_release;
  EXPECT_EQ(second, answer);
  const bool has_run = answer == "0";
  if (has_run) {
    EXPECT_TRUE(after_release == "50431223" || after_release == "null") << run.output;
  }
  return {answer, reported_version(root.path()), has_run ? sent_token(backend) : ""};
}

TEST(Start, TakesWhatTheGameOrTheOperatorGives) {
  for (const auto& c : kStarts) {
    SCOPED_TRACE(c.function);
    EXPECT_EQ(start(c.function, kNoFile), c.without_file);
    EXPECT_EQ(start(c.function, kFile), (Started{"0", 16, "the operator's"}));
  }
}

}  // namespace
