// Games in Java. Each runs in a JVM of its own, which checks every JNI call that the library makes.
// A game prints only "done" if all is well, so each warning of the JVM fails the test.
#include "derivuz/kyt_sdk/library/testing/game_and_backend.h"

namespace {

using namespace game_and_backend;

class JavaGame : public GameAndBackend {
 protected:
  void play(const std::string& game_and_words, const std::string& jars = GAMES ":" CLASSES,
            const std::string& option = "") {
    const GameRun run = run_game(
        {"timeout -s KILL 60", HOST_LAUNCHER, JAVA,
         "-Xcheck:jni -XX:+UseSerialGC -XX:TieredStopAtLevel=1 -XX:-UsePerfData",
         "-Dlibrary=" LIBRARY, option, "-cp", GAMES, "Launcher", jars, game_and_words, "2>&1"},
        "unset JAVA_TOOL_OPTIONS JDK_JAVA_OPTIONS _JAVA_OPTIONS; ");
    EXPECT_EQ(run.output, "done\n") << game_and_words;
    EXPECT_EQ(run.exit_code, 0) << game_and_words;
  }

  WireMessage first_at_backend(uint32_t command) {
    const auto messages = backend_.wait_for_messages(0);
    const auto found = std::ranges::find(messages, command, &WireMessage::command);
    if (found == messages.end()) return {};
    return *found;
  }

  static testing::AssertionResult has(const std::string& text, const std::string& part) {
    return testing::AssertionResult(text.find(part) != text.npos) << part;
  }

  static int how_often(const std::string& part, const std::string& text) {
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
  }

  static std::string written(const std::string& file) { return files_in("C:\\TEMP")[file]; }
};

struct SdkCase {
  std::string family;
  std::string start;
  int version;  // the number by which the library reports this way to start
  std::string check;
  int encoding;
};

void PrintTo(const SdkCase& c, std::ostream* out) { *out << c.family << "_" << c.start; }

enum { kGbk, kUtf8, kUtf16 };
constexpr int kByOperatorsFile = 16;  // only the operator's file can name a backend for Init

const SdkCase kSdkCases[] = {
    {"KytSdk", "Init", kByOperatorsFile, "chat", kUtf8},
    {"KytSdk", "InitWithDomain", 2, "text", kUtf8},
    {"KytSdk", "LoadAndInit", 10, "chat", kGbk},
    {"KytSdk", "LoadAndInitWithProc", 11, "text", kUtf16},
    {"YufSdk", "Init", kByOperatorsFile, "text", kGbk},
    {"YufSdk", "InitWithDomain", 2, "chat", kUtf16},
    {"YufSdk", "LoadAndInit", 10, "text", kUtf8},
    {"YufSdk", "LoadAndInitWithProc", 11, "chat", kUtf8},
};

class JavaSdkGame : public JavaGame, public testing::WithParamInterface<SdkCase> {};

TEST_P(JavaSdkGame, UsesEverything) {
  const SdkCase& c = GetParam();
  if (c.start == "Init") write_operators_file();
  provide_for_all_features("<use_backend_check_>0</use_backend_check_><user_input_code_>" +
                           std::to_string(c.encoding) + "</user_input_code_>");
  play("SdkGame " + c.family + " " + c.start + " " + c.check +
       (c.encoding == kGbk ? " chinese " : " emoji ") + backend_.ip());

  expect_at_backend({{commands::kAddUser, 1},
                     {commands::kTickUser, 1},
                     {commands::kDeleteUser, 1},
                     {commands::kChannelData, 102},
                     {commands::kEvent, 1}});
  const WireMessage login = first_at_backend(commands::kAddUser);
  EXPECT_EQ(login.player, (WirePlayer{"Ann", 6, 1, 1234, 5, 7, uint64_t{1} << 40}));
  EXPECT_TRUE(has(login.body, "Ann 😀"));
  EXPECT_TRUE(has(first_at_backend(commands::kEvent).body, "sold 😀"));
  if (c.start != "Init") {
    EXPECT_TRUE(has(first_at_backend(commands::kTokenReport).body, "a token that is" + zeros(1)));
  }
  EXPECT_TRUE(
      has(written("kyt_sdk_init.log"), "\"init_interf_version\":" + std::to_string(c.version)));
  EXPECT_TRUE(has(written("kyt_sdk.log"),
                  "recv scene_id: 11, role_level: 12, role_name_len: 3, head_pic_url: head, "
                  "pic_url: https://game.test/a.png, pic_type: 13, extra_data_len: 5"));
  EXPECT_TRUE(has(written("kyt_sdk.log"),
                  "AntiSendDataToClient threw java.lang.IllegalStateException: the game stumbles"));
}

INSTANTIATE_TEST_SUITE_P(Java, JavaSdkGame, testing::ValuesIn(kSdkCases),
                         testing::PrintToStringParamName());

TEST_F(JavaGame, StartsWithTheMobileProduct) {
  write_operators_file();
  backend_.answer(313030, data_for_client);
  play("VajGame LoadAndInit");
  play("VajGame LoadAndInitAsia");
}

TEST_F(JavaGame, UsesAllOfTheServerApi) {
  provide_for_all_features();
  play("StreamGame customized " + backend_.ip());
  expect_at_backend({{commands::kAddUser, 1},
                     {commands::kTickUser, 1},
                     {commands::kDeleteUser, 1},
                     {commands::kServerApiEvent, 1},
                     {commands::kGameSession, 1}});
  EXPECT_TRUE(has(written("kyt_sdk.log"), "call safe_mode_update_callback fail, ret=-1"));
  EXPECT_TRUE(has(written("kyt_sdk.log"), "len_: 81, offset_: 80, capacity_: 81"));

  write_operators_file();
  play("StreamGame region " + backend_.ip());
}

TEST_F(JavaGame, GetsCodesForNullsAndMissingFields) {
  provide_for_all_features();
  play("OddGame " + backend_.ip(), ODD_GAME ":" GAMES ":" CLASSES);
}

TEST_F(JavaGame, FindsItsClassesOnceThereIsMemory) {
  provide_for_all_features();
  play("LateGame " + backend_.ip(), GAMES ":" CLASSES,
       "-Dlate=kytsdk.jni.KytSdkAntiSendDataInfo:yufsdk.YufSdkByteStream");
}

TEST_F(JavaGame, DoesNotPayForEachTextWhileTheCheckCannotStart) {
  backend_.stop();
  play("AloneGame " + backend_.ip());
  EXPECT_LT(how_often("fail to activate plugin: 4", written("kyt_sdk.log")), 50);  // of 100 texts
}

class EndingJavaGame : public JavaGame, public testing::WithParamInterface<std::string> {};

// The game's main thread never calls UnLoad. In all cases but the last one, packets come and go
// while the JVM ends.
TEST_P(EndingJavaGame, ComesToItsEnd) {
  backend_.answer(313030, data_for_client);
  play("EndingGame " + GetParam() + " " + backend_.ip());
}

INSTANTIATE_TEST_SUITE_P(Java, EndingJavaGame,
                         testing::Values("exit", "return", "exit_in_callback", "unload_in_callback",
                                         "exit_beside_calls", "exit_beside_proc",
                                         "exit_with_unload_in_hook", "exit_when_idle"),
                         [](const auto& info) { return info.param; });

}  // namespace
