// OPERATING.md tells operators which log line to look for in which trouble. These tests cause each
// trouble, and look for its line in the log, which has the default level.
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <iconv.h>
#include <kyt_sdk/kyt_sdk.h>
#include <kyt_sdk/start_by_file.h>
#include <linux/capability.h>
#include <netinet/tcp.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>
#include <thread>

#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/testing/packets.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/punishment.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "testing/backend/file_announcer.h"
#include "testing/backend/packed_record.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"
#include "testing/hand_moved_clock.h"
#include "testing/network/fixed_resolver.h"
#include "testing/process/fresh_process.h"

// How many milliseconds the system waits for a host that doesn't answer before it ends the
// connection. With 0, the system waits as long as the library tells it to.
static unsigned patience_of_system = 0;

extern "C" int setsockopt(int socket, int level, int option, const void* value,
                          socklen_t length) noexcept {
  static const auto set = reinterpret_cast<decltype(&setsockopt)>(dlsym(RTLD_NEXT, "setsockopt"));
  if (patience_of_system != 0 && level == IPPROTO_TCP && option == TCP_USER_TIMEOUT)
    value = &patience_of_system;
  return set(socket, level, option, value, length);
}

// Whether the system can convert texts to and from GBK. Slim containers lack the files for that.
static bool has_converters = true;

extern "C" iconv_t iconv_open(const char* to, const char* from) {
  static const auto open = reinterpret_cast<decltype(&iconv_open)>(dlsym(RTLD_NEXT, "iconv_open"));
  if (has_converters) return open(to, from);
  errno = EINVAL;
  return reinterpret_cast<iconv_t>(-1);
}

namespace {

using namespace std::chrono_literals;

constexpr KytSdkInitInfo kGame = {nullptr, 1234, "token"};
constexpr uint32_t kTokenReport = 4340001;
constexpr uint32_t kVerdict = 25000014;

// Takes from root the right to read and write files whose mode forbids it.
void give_up_privileges() {
  __user_cap_header_struct header = {_LINUX_CAPABILITY_VERSION_3, 0};
  __user_cap_data_struct none[2] = {};
  EXPECT_EQ(syscall(SYS_capset, &header, none), 0);
}

// The command by which the page has an operator read the errors, for a game that runs in its ROOT.
std::string command_of_the_page() {
  const std::string page = content_of(OPERATORS_PAGE);
  const size_t start = page.find("grep -ahE");
  const std::string command = page.substr(start, page.find("```", start) - start);
  return std::regex_replace(command, std::regex("ROOT"), ".");
}

// A game server that runs in its drive root.
struct Server {
  Server() { std::filesystem::current_path(root.path()); }
  ~Server() { kyt_sdk_release_busi_interf(); }

  void write(const std::string& name, const std::string& content) {
    write_files(root.path(), {{name, content}});
  }

  void start(const KytSdkInitInfo& game = kGame) {
    const std::string ip = backend.ip();
    const KytSdkProxyDomainInfo domains = {ip.c_str(), ip.c_str(), nullptr, nullptr};
    kyt_sdk_init_with_domain_and_proc_interf(&game, &domains);
  }

  static void proc() { kyt_sdk_init_with_proc_interf(&kGame)->proc(); }

  void start_with(const std::string& settings) {
    write("TEMP/kytsdk_cfg/kyt_sdk_conf.xml", "<Config>" + settings + "</Config>");
    start();
  }

  void start_without_backend() {
    backend.stop();
    start();
  }

  void start_and_download(const FileAnnouncer::File& file) {
    files.announce(file);
    start();
    clock.advance(5s);
  }

  static void send(uint32_t length) {
    using namespace kyt_sdk_impl::KytSdkCommSvc;
    const std::string body(length, 'x');
    send_pkg_to_backend(7, nullptr, body.data(), length, kBackendService, {20039, 0});
  }

  // Sends again and again while the backend reads nothing.
  void send_in_vain_until_logged(const std::string& line) {
    backend.stop_reading(true);
    eventually([&] {
      send(60'000);
      return has_logged(line);
    });
  }

  void drive_until_logged(const std::string& line) const {
    eventually([&] {
      proc();
      return has_logged(line);
    });
  }

  // Announces a new file to a game that has just started. The library first asks for new files
  // within five seconds of the start.
  void reload_until_logged(const std::string& line, const std::string& name,
                           const std::string& content) {
    files.announce(name, content);
    clock.advance(5s);
    eventually([&] { return content_of("TEMP/kytsdk_cfg/" + name) == content; });
    eventually([&] {
      clock.advance(1s);
      proc();
      return has_logged(line);
    });
  }

  // The text check loads its words on another thread, so this checks a name until `done` returns
  // true for the result.
  template <class Condition>
  static void check_names_until(Condition done) {
    const KytSdkUicTextInterf* const checks = ask_for_the_text_check();
    eventually([&] {
      char name[] = "Ann";
      KytSdkUicNameUserInputInfo question{};
      question.msg = name;
      question.msg_len = 3;
      return done(checks->judge_input_name(&question));
    });
  }

  // The backend sends an order to punish a player. The order is carried out when the game calls
  // proc().
  void start_and_be_told_to_punish(const std::string& settings = "") {
    backend.answer(kTokenReport, [](const WireMessage& asked) {
      PunishClientReq order;
      order.construct();
      return asked.reply(kyt_sdk_impl::commands::kPunishClient, packed_record(order)).encode();
    });
    start_with(settings);
  }

  static void punish_by(int32_t (*punish_user)(const KytSdkPunishInfo*)) {
    const KytSdkPunishInitInfo callbacks = {punish_user};
    kyt_sdk_init_punish_inf(&callbacks);
  }

  static const KytSdkUicTextInterf* ask_for_the_text_check() {
    const KytSdkUicTextInitInfo callbacks = {[](const KytSdkUicTextJudgeResultInfo*) { return 0; }};
    return kyt_sdk_get_uic_interf_text(&callbacks);
  }

  // The packet is enciphered with the key "key--0".
  static void receive_a_clients_packet() {
    namespace packets = kyt_sdk_impl::packets;
    const std::string bytes = packets::encrypted(0, 0, packets::package(7, "data"));
    KytSdkRecvDataInfo packet = {{"Ann", 6, 1, 1234, 5, 0, 0, {}},
                                 static_cast<uint32_t>(bytes.size()),
                                 reinterpret_cast<const uint8_t*>(bytes.data()),
                                 nullptr};
    const KytSdkAntiInitInfo callbacks = {[](const KytSdkAntiSendDataInfo*) { return 0; }};
    kyt_sdk_get_anti_interf(&callbacks)->recv_data_from_client(&packet);
  }

  static std::string log() { return content_of("C:\\TEMP\\kyt_sdk.log"); }

  bool has_logged(const std::string& line) const { return tells(log(), line); }

  // Whether the command of the page shows the line to an operator who comes after fifty more errors
  // of another kind.
  bool shows_operator(const std::string& line) const {
    std::ofstream log("TEMP/kyt_sdk.log", std::ios::app);
    for (int i = 0; i < 50; ++i)
      log << "[ERROR][PID:1][TID:1][chat] line " << i << " failed" << std::endl;
    EXPECT_EQ(std::system(("{ " + command_of_the_page() + "} >errors").c_str()), 0);
    return tells(content_of("errors"), line);
  }

  bool tells(const std::string& text, std::string line) const {
    const std::string_view kAddress = "ADDRESS";
    if (const size_t place = line.find(kAddress); place != line.npos)
      line.replace(place, kAddress.size(), backend.ip());
    return text.find(line) != std::string::npos;
  }

  const TempRoot root;
  HandMovedClock clock;
  const FixedResolver no_names{FixedResolver::Names{}};
  StandInBackend backend;
  HttpServer web;
  FileAnnouncer files{backend, web};
};

const struct Trouble {
  const char* line;               // the text that the page names
  void (*cause)(Server& server);  // causes the trouble
  const char* detail = "";        // more text that the log must have
} kTroubles[] = {
    {"invalid game_id",
     [](Server& server) {
       server.start({nullptr, 0, "token"});
     }},
    {"auth_token is NULL", [](Server&) { kyt_sdk_simplified_init_interf(&kGame.game_id); }},
    {"Only once initialization is allowed",
     [](Server& server) {
       server.start();
       kyt_sdk_release_busi_interf();
       server.start();
     }},
    {"fail to load kyt_sdk_local_conf.xml",
     [](Server& server) {
       server.write("kyt_sdk_local_conf.xml", "<LocalConfig><");
       server.start();
     }},
    {"fail to read xml", [](Server& server) { server.start_with("<"); }},
    {".cfg.lock when read",
     [](Server& server) {
       std::filesystem::create_directories("TEMP/kytsdk_cfg");
       chmod("TEMP/kytsdk_cfg", 0500);
       give_up_privileges();
       server.start();
     }},
    {"can't find domain info",
     [](Server& server) {
       setenv("kytsdk_env_type", "TEST", 1);
       server.start();
     }},
    {"fail to get host by name", [](Server&) { kyt_sdk_init_with_proc_interf(&kGame); },
     ".invalid, error: -2|Name or service not known"},
    {"never get any IP when try connect server",
     [](Server&) { kyt_sdk_init_with_proc_interf(&kGame); }},
    {"fail to activate thread",
     [](Server& server) {
       const uid_t nobody = 65534;  // root may always start a thread
       chown(server.root.path().c_str(), nobody, nobody);
       setuid(nobody);
       rlimit tasks{};
       getrlimit(RLIMIT_NPROC, &tasks);
       const rlimit none = {0, tasks.rlim_max};
       setrlimit(RLIMIT_NPROC, &none);
       server.start();
       setrlimit(RLIMIT_NPROC, &tasks);
     }},
    {"connect to ADDRESS:9000 fail", [](Server& server) { server.start_without_backend(); },
     "Connection refused"},
    {"closed by peer",
     [](Server& server) {
       server.start();
       server.backend.wait_for_messages(1);
       server.backend.close_connections();
     }},
    {"have not valid connection",
     [](Server& server) {
       server.start_with(
           "<connect_config_><data_proxy_link_cnt_>0</data_proxy_link_cnt_></connect_config_>");
     }},
    {"send frame fail",
     [](Server& server) {
       server.start_without_backend();
       eventually([&] {
         server.clock.advance(1s);  // the report of the token is given up after a minute
         return server.has_logged("send frame fail");
       });
     }},
    {"has confirmed nothing for a second",
     [](Server& server) {
       server.start();
       server.backend.wait_for_messages(1);
       server.backend.stop_reading(true);
       for (int i = 0; i < 4; ++i) server.send(60'000);  // more than the backend's host takes
       eventually([&] {
         server.clock.advance(1s);
         server.send(1);
         return server.has_logged("has confirmed nothing for a second");
       });
     }},
    {"proc called interval too long",
     [](Server& server) {
       server.start();
       server.proc();
       server.clock.advance(501ms);
       server.proc();
     }},
    {"maybe recv bus is full",
     [](Server& server) {
       server.backend.answer(kTokenReport, [](const WireMessage& asked) {
         const std::string frame = asked.reply(300003, std::string(600, 'x')).encode();
         return frame + frame;
       });
       server.start_with(
           "<base_config_><socket_bus_recv_buf_size_>1000</socket_bus_recv_buf_size_>"
           "</base_config_>");
     }},
    {"has no key packet",
     [](Server& server) {
       server.start();
       server.receive_a_clients_packet();
     }},
    {"decrypt crc32 verify fail",
     [](Server& server) {
       server.write("kytsdk_keys.txt", "packet0 other!\n");
       server.start();
       server.receive_a_clients_packet();
     }},
    {"network error !",
     [](Server& server) {
       server.start_without_backend();
       server.ask_for_the_text_check();
     }},
    {"can not found node, timeout",
     [](Server& server) {
       server.backend.answer(kTokenReport, [](const WireMessage& asked) {
         const auto verdict = std::make_unique<UicCheckBatchRsp>();
         verdict->construct();
         strcpy(verdict->callbackdata_, R"({"seq_":7})");  // no text with this number waits
         return asked.reply(kVerdict, packed_record(*verdict)).encode();
       });
       server.start();
       server.ask_for_the_text_check();
       server.drive_until_logged("can not found node");
     }},
    {"permission error",
     [](Server& server) {
       server.write("TEMP/kytsdk_cfg/vocabulary.txt", "12 bad 1\n");
       chmod("TEMP/kytsdk_cfg/vocabulary.txt", 0444);
       give_up_privileges();
       server.start();
       server.ask_for_the_text_check();
     }},
    {"not exist when start",
     [](Server& server) {
       server.start();
       server.ask_for_the_text_check();
     }},
    {"word info map is empty",
     [](Server& server) {
       server.start();
       server.check_names_until(
           [&](int32_t) { return server.has_logged("word info map is empty"); });
     }},
    {"decrypt md5 is not same",
     [](Server& server) {
       server.write("TEMP/kytsdk_cfg/vocabulary.enc.txt", encrypt_vocabulary("12 bad 1\n"));
       server.start();
       server.ask_for_the_text_check();
     }},
    {"can't convert GBK",
     [](Server& server) {
       server.start_with("<uic_config_><user_input_code_>0</user_input_code_></uic_config_>");
       const KytSdkUicTextInterf* const checks = server.ask_for_the_text_check();
       KytSdkUicTextUserInputInfo line{};
       line.text = "\xd6\xd0";
       has_converters = false;
       checks->check_input_text(&line);
     }},
    {"callback_proc_ is NULL",
     [](Server& server) {
       server.start_and_be_told_to_punish();
       server.receive_a_clients_packet();
       server.drive_until_logged("callback_proc_ is NULL");
     }},
    {"punish_user_ call failed",
     [](Server& server) {
       server.start_and_be_told_to_punish();
       server.punish_by([](const KytSdkPunishInfo*) { return 7; });
       server.drive_until_logged("punish_user_ call failed");
     },
     "ret: 7"},
    {"release waits for a callback",
     [](Server& server) {
       static std::atomic<bool> punishing{false};
       server.start_and_be_told_to_punish();
       server.punish_by([](const KytSdkPunishInfo*) {
         punishing = true;
         eventually([] { return Server::log().find("release waits") != std::string::npos; });
         return 0;
       });
       const std::jthread games_loop([&] {
         eventually([&] {
           server.proc();
           return punishing.load();
         });
       });
       eventually([] { return punishing.load(); });
       kyt_sdk_release_busi_interf();
     }},
    {"format error in line",
     [](Server& server) {
       server.write("TEMP/kytsdk_cfg/vocabulary.txt", "12 bad 1\nodd\n");
       server.start();
       server.ask_for_the_text_check();
     }},
    {"no word in file",
     [](Server& server) {
       server.write("TEMP/kytsdk_cfg/vocabulary.txt", "12 bad 1\n");
       server.start();
       server.check_names_until([](int32_t result) { return result == 0; });
       server.reload_until_logged("no word in file", "vocabulary.txt", "bad\n");
     }},
    {"load config file fail",
     [](Server& server) {
       server.start();
       server.reload_until_logged("load config file fail", "kyt_sdk_conf.xml", "<");
     }},
    {"fail to download file",
     [](Server& server) {
       server.start_and_download({"words", id_of("new"), "ftp://nowhere"});
     }},
    {"donwload unmatched file_id",
     [](Server& server) {
       server.start_and_download({"words", id_of("new"), server.web.serve("words", "other")});
     }},
    {"fail to allocate buffer when pop send bus",
     [](Server& server) {
       server.start();
       server.send_in_vain_until_logged("fail to allocate buffer when pop send bus");
     }},
    {"fail to push send buf",
     [](Server& server) {
       server.start();
       server.send_in_vain_until_logged("fail to push send buf");
     }},
    {"recv error, recvret: -1, error: 10060",
     [](Server& server) {
       patience_of_system = 1;
       server.start();
       server.send_in_vain_until_logged("error: 10060");
     }},
};

// Returns the log lines that the page explains. An item of its lists begins with one or more of
// them:
// "- `one line`, `another`: what it means".
std::set<std::string> lines_of_the_page() {
  std::ifstream page(OPERATORS_PAGE);
  std::set<std::string> lines;
  for (std::string row; std::getline(page, row) && row != "## Before the first start";) {
    const size_t end = row.find("`: ");
    if (!row.starts_with("- `") || end == row.npos) continue;
    std::istringstream item(row.substr(0, end + 1));
    for (std::string text; std::getline(item, text, '`') && std::getline(item, text, '`');)
      lines.insert(text);
  }
  return lines;
}

TEST(OperatorsLines, AreThoseOfThePage) {
  std::set<std::string> tried;
  for (const Trouble& trouble : kTroubles) tried.insert(trouble.line);
  EXPECT_EQ(tried, lines_of_the_page());
}

TEST(OperatorsLines, TellOfTheirTrouble) {
  for (const Trouble& trouble : kTroubles) {
    SCOPED_TRACE(trouble.line);
    in_fresh_process([&] {
      Server server;
      trouble.cause(server);
      EXPECT_TRUE(eventually([&] { return server.has_logged(trouble.line); })) << server.log();
      EXPECT_TRUE(server.has_logged(trouble.detail)) << server.log();
      EXPECT_TRUE(server.shows_operator(trouble.line)) << content_of("errors") << server.log();
    });
  }
}

TEST(OperatorsLines, StayOutOfTheLogWhenAllIsWell) {
  in_fresh_process([] {
    Server server;
    server.write("kytsdk_keys.txt", "packet0 key--0\n");
    server.write("TEMP/kytsdk_cfg/vocabulary.txt", "12 bad 1\n");
    server.start_and_download({"words", id_of("new"), server.web.serve("words", "new")});
    server.ask_for_the_text_check();
    server.receive_a_clients_packet();
    ASSERT_TRUE(eventually([] { return QOL_OS::access("TEMP/kytsdk_cfg/words", F_OK) == 0; }));
    for (const Trouble& trouble : kTroubles)
      EXPECT_FALSE(server.has_logged(trouble.line)) << trouble.line << " in " << server.log();
  });
}

// Some troubles leave no line. For these, the page tells the operator to look at level 3 for the
// lines that the library logs when all is well.
TEST(OperatorsLines, TellAtLevel3WhatWorks) {
  in_fresh_process([] {
    Server server;
    const char kDriven[] = "now the process is driving the proc";
    server.start_and_be_told_to_punish("<log_config_><log_level_>3</log_level_></log_config_>");
    server.punish_by([](const KytSdkPunishInfo*) { return 0; });
    ASSERT_TRUE(eventually([&] { return server.has_logged("init successful"); }));
    EXPECT_FALSE(server.has_logged(kDriven) || server.has_logged("recv_pkg_info"));
    server.receive_a_clients_packet();
    for (const char* line : {kDriven, "punish_mode", "recv_pkg_info"}) {
      server.drive_until_logged(line);
      EXPECT_TRUE(server.has_logged(line)) << line << " is not in " << server.log();
    }
  });
}

}  // namespace
