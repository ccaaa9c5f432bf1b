// The example as an operator meets it: a program, its folder, its bus file, signals and systemd.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/un.h>

#include <chrono>
#include <list>

#include "commlib/comm/server/testing/bus_peer.h"
#include "commlib/comm/server/testing/run_folder.h"
#include "commlib/comm/server/testing/stand_in_config_server.h"
#include "commlib/comm/version.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/process/child_process.h"

namespace {

using Words = std::vector<std::string>;

constexpr char kBusFile[] = "BRAKPIPE.20039.7.MMAP";
constexpr uint32_t kCommand = 500, kBillCommand = 20001;

Words operator+(Words words, const Words& more) {
  words.insert(words.end(), more.begin(), more.end());
  return words;
}

bool has(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

// The exit code of a process is only the lowest byte of the result.
int exit_code(int result) { return result & 0xFF; }

// The end of NOTIFY_SOCKET that systemd has.
class ServiceManager {
 public:
  explicit ServiceManager(const std::string& path) {
    sockaddr_un address{AF_UNIX, {}};
    path.copy(address.sun_path, sizeof(address.sun_path) - 1);
    socket_.set_handle(::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    EXPECT_EQ(bind(socket_.get_handle(), reinterpret_cast<sockaddr*>(&address), sizeof(address)),
              0);
  }

  std::string next_message() {
    char text[100];
    QOL_Time_Value patience(20);
    return {text,
            static_cast<size_t>(std::max<ssize_t>(socket_.recv(text, sizeof(text), &patience), 0))};
  }

 private:
  LoopbackSocket socket_;
};

class FrameworkServer : public testing::Test {
 protected:
  FrameworkServer() { std::filesystem::remove("cfg"); }  // the server must make it

  // Starts a process in the folder above the run directory. Its output goes into a file. If the
  // tests run in the background, they may ignore SIGINT and SIGHUP. The process must not inherit
  // that.
  ChildProcess& spawn(const Words& command) {
    Words words = Words{"env"} + environment_ + command;
    std::vector<char*> argv;
    for (std::string& word : words) argv.push_back(word.data());
    argv.push_back(nullptr);
    return processes_.emplace_back([&] {
      for (const int number : {SIGINT, SIGHUP}) signal(number, SIG_DFL);
      const int output = open(output_.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
      if (chdir("..") == 0 && dup2(output, 1) >= 0 && dup2(output, 2) >= 0)
        execvp("env", argv.data());
      return 127;
    });
  }
  ChildProcess& start(const Words& options) {
    return spawn(Words{PROGRAM, "-r", "game"} + options);
  }
  std::string output() const { return content_of(output_); }

  // Without NOTIFY_SOCKET, as systemd-analyze would otherwise report READY=1 like a server.
  bool systemd_takes(const std::string& unit) {
    return spawn({"env", "-u", "NOTIFY_SOCKET", "systemd-analyze", "verify", unit}).wait() == 0;
  }

  ChildProcess& start_and_await(const Words& options) {
    ChildProcess& server = start(options + Words{"-d"});
    EXPECT_EQ(manager_.next_message(), "READY=1") << output();
    return server;
  }

  // Writes the configuration files with -x, and then gives them less room for frames and timers.
  void write_small_config(const std::function<void(framework_config&)>& change = [](auto&) {}) {
    ASSERT_EQ(start({"-x"}).wait(), 0);
    edit_config<brak_config>("cfg/braksvrd.xml", [](brak_config& brak) {
      brak.comm_cfg.recv_pipe_len = brak.comm_cfg.send_pipe_len = 3 << 20;
      brak.self_cfg.self_svr_info = {{}, 20039, 7, 0};
    });
    edit_config<framework_config>("cfg/framework.xml", [&](framework_config& config) {
      config.trans_info_.trans_num_ = 0;
      change(config);
    });
  }

  void ask(const std::string& data) {
    Comm_App_Frame head(kCommand);
    head.frame_uin_ = 1234;
    head.send_service_ = {30, 1};
    head.recv_service_ = {20039, 7};
    head.process_handler_ = 100;
    head.transaction_id_ = 77;
    EXPECT_EQ(peer_.send(head, data), 0);
  }

  // Waits for so many answers, and returns their data.
  Words answers(size_t count) {
    Words data;
    eventually([&] {
      for (std::string& message : peer_.receive()) {
        if (frame_in(message).frame_command_ == kCommand + 1)
          data.push_back(data_of(frame_in(message)));
      }
      return data.size() >= count;
    });
    return data;
  }

  void expect_clean_end(ChildProcess& server, int signal) {
    const auto sent = std::chrono::steady_clock::now();
    server.signal(signal);
    EXPECT_EQ(server.wait(), 0) << output();
    EXPECT_LT(std::chrono::steady_clock::now() - sent, allowed(std::chrono::seconds(2)));
  }

  const Words local_{"-t", "20039", "-I", "7", "-P", "9100"};
  RunFolder folder_;
  const std::string output_ = folder_.top() + "/output";
  ServiceManager manager_{folder_.top() + "/notify"};
  Words environment_{"NOTIFY_SOCKET=" + folder_.top() + "/notify",
                     "SYSTEMD_UNIT_PATH=" + folder_.top() + "/units:"};
  BusPeer peer_;
  std::list<ChildProcess> processes_;
};

TEST_F(FrameworkServer, StartsInAnEmptyFolderAndAnswers) {
  ASSERT_EQ(start({"-x"}).wait(), 0);
  EXPECT_TRUE(has(output(), "cfg/framework.xml...\nFile is not exist,create it.\nMerge OK.\n"));
  ChildProcess& server = start(local_);
  ASSERT_TRUE(eventually([&] { return has(output(), "log instance finalize."); })) << output();
  ASSERT_EQ(peer_.attach(kBusFile), 0);

  const std::string long_message = patterned(200000);
  ask(long_message);
  Words messages;
  ASSERT_TRUE(eventually([&] { return (messages = messages + peer_.receive()).size() == 2; }));
  const Comm_App_Frame& answer = frame_in(messages[0]);
  EXPECT_EQ(+answer.frame_command_, kCommand + 1);
  EXPECT_EQ(+answer.transaction_id_, 77u);
  EXPECT_EQ(answer.recv_service_, ServicesId(30, 1));
  EXPECT_TRUE(data_of(answer) == long_message);
  EXPECT_EQ(+frame_in(messages[1]).frame_command_, kBillCommand);
  EXPECT_TRUE(has(messages[1], "|1234|500|100|0|0|echo|"));

  expect_clean_end(server, SIGTERM);
  EXPECT_TRUE(std::filesystem::exists(folder_.top() + "/TEMP/KYT_20039_7.STAT"));
}

TEST_F(FrameworkServer, ASecondOneDisturbsNothing) {
  write_small_config();
  ChildProcess& first = start_and_await(local_);
  ASSERT_EQ(peer_.attach(kBusFile), 0);
  const Files before = files_in("cfg");

  EXPECT_EQ(start({"-t", "20039", "-I", "8", "-P", "9200", "-n"}).wait(), exit_code(5047));
  EXPECT_TRUE(has(output(), "last error =[16|"));
  EXPECT_TRUE(files_in("cfg") == before);
  EXPECT_EQ(content_of("framework_server.pid"), std::to_string(first.pid()));

  // If the same service is started in another folder, its statistics file is in use.
  std::filesystem::create_directory("../other");
  std::filesystem::copy("cfg", "../other/cfg");
  EXPECT_EQ(spawn(Words{PROGRAM, "-r", "other"} + local_).wait(), exit_code(-1));
  EXPECT_TRUE(has(output(), "framework_server did not start, ret=-1. See " + folder_.top() +
                                "/servers/other/log/framework_server_*.log\n"));

  ask("still there?");
  EXPECT_EQ(answers(1), Words{"still there?"});
  expect_clean_end(first, SIGINT);
}

TEST_F(FrameworkServer, FramesWaitForTheNextOneUnlessItMakesTheBusAnew) {
  write_small_config();
  const auto kill = [](ChildProcess& server) {
    server.signal(SIGKILL);
    EXPECT_EQ(server.wait(), 128 + SIGKILL);
  };
  kill(start_and_await(local_));
  ASSERT_EQ(peer_.attach(kBusFile), 0);
  ask("one");
  ask("two");
  ChildProcess& next = start_and_await(local_);
  EXPECT_EQ(answers(2), (Words{"one", "two"}));

  kill(next);
  ask("lost");
  start_and_await(local_ + Words{"-n"});
  ASSERT_EQ(peer_.attach(kBusFile), 0);
  ask("three");
  EXPECT_EQ(answers(1), Words{"three"});
}

TEST_F(FrameworkServer, HasTheIdsOfItsCommandLineAlsoWithoutAPort) {
  write_small_config();
  expect_clean_end(start_and_await(local_), SIGTERM);
  EXPECT_EQ(manager_.next_message(), "STOPPING=1");
  start_and_await({"-t", "20039", "-I", "8", "-A", "3"});
  EXPECT_TRUE(std::filesystem::exists("BRAKPIPE.20039.8.MMAP"));
  EXPECT_TRUE(std::filesystem::exists(folder_.top() + "/TEMP/APPLIGHT_3_20039_8.STAT"));
}

TEST_F(FrameworkServer, TellsItsConsoleThatItCanWriteNoLog) {
  write_small_config();
  write_files(".", {{"log", "a file"}});
  start_and_await(local_);
  EXPECT_TRUE(has(output(), "can't write to " + folder_.path() + "/log, there will be no log."))
      << output();
}

TEST_F(FrameworkServer, RefusesWhatIsTooMuchAndExportsHowManyItAnswered) {
  write_small_config([](framework_config& config) {
    config.overload_conf_.overload_num_thred_ = 3;
    config.common_info_.dump_period = 1;
    strcpy(config.common_info_.prom_path, "log");
  });
  environment_ = environment_ + Words{"POD_NAME=p1", "IDC_ID=9", "POD_IP=10.0.0.1"};
  ChildProcess& server = start_and_await(local_);
  ASSERT_EQ(peer_.attach(kBusFile), 0);
  server.signal(SIGSTOP);  // so that all requests come within one second
  for (int i = 0; i < 10; ++i) ask("hello");
  server.signal(SIGCONT);
  EXPECT_TRUE(eventually([&] {
    return has(content_of("log/p1-appframework-20039#9#10.0.0.1-7#.prom"),
               "framework_server_answers_total{cmd=\"500\"} 3");
  }));
  EXPECT_EQ(answers(3).size(), 3u);
}

TEST_F(FrameworkServer, ASignalEndsAStartWhoseConfigurationServerIsSilent) {
  StandInConfigServer mute;
  mute.spoil(StandInConfigServer::kInfo, [](auto& reply) { reply.command = 0; });
  ChildProcess& asking = start({"-t", "20039", "-a", mute.ip()});
  ASSERT_TRUE(eventually([&] { return mute.count(StandInConfigServer::kInfo) == 1; }));
  expect_clean_end(asking, SIGTERM);

  const SilentAddress unreachable(9000);
  const std::string ip = unreachable.address().ip_text();
  ChildProcess& connecting = start({"-t", "20039", "-a", ip});
  ASSERT_TRUE(eventually([&] { return has(output(), "init with cfgsvr " + ip); }));
  expect_clean_end(connecting, SIGINT);
}

TEST_F(FrameworkServer, ASignalEndsAStartWhoseBusFileIsLocked) {
  write_small_config();
  QOL_File_Lock hung_daemon;
  ASSERT_EQ(hung_daemon.open(kBusFile, O_RDWR | O_CREAT, 0600), 0);
  ASSERT_TRUE(hung_daemon.lock_write_within(std::chrono::seconds(1)));
  ChildProcess& waiting = start(local_);
  ASSERT_TRUE(eventually([&] { return has(output(), "load framework config succ."); }));
  expect_clean_end(waiting, SIGTERM);
  EXPECT_TRUE(has(output(), "init_by_cfg fail")) << output();
}

TEST_F(FrameworkServer, EndsCleanWithItsTerminalUnlessItWasToldNotTo) {
  write_small_config();
  const std::pair<int, Words> kCases[] = {
      {SIGHUP, {"nohup"}},
      {SIGINT, {"env", "--ignore-signal=INT"}},  // as a script's shell does for "&"
  };
  for (const auto& [number, keeping] : kCases) {
    expect_clean_end(start_and_await(local_), number);
    EXPECT_EQ(manager_.next_message(), "STOPPING=1");

    ChildProcess& kept = spawn(keeping + Words{PROGRAM, "-d", "-r", "game"} + local_);
    EXPECT_EQ(manager_.next_message(), "READY=1") << output();
    // SIGPIPE comes after a write to a console that is gone, SIGXFSZ if a file gets too large.
    for (const int ignored : {number, SIGPIPE, SIGXFSZ}) kept.signal(ignored);
    ASSERT_EQ(peer_.attach(kBusFile), 0);
    ask("still there?");
    EXPECT_EQ(answers(1), Words{"still there?"});
    expect_clean_end(kept, SIGTERM);
    EXPECT_EQ(manager_.next_message(), "STOPPING=1");
  }
}

TEST_F(FrameworkServer, EndsCleanWithItsConfigurationThread) {
  write_small_config();
  StandInConfigServer master;
  master.put_file("words.txt", "text");
  ChildProcess& server = start_and_await({"-t", "20039", "-a", master.ip()});
  EXPECT_EQ(content_of("cfg/words.txt"), "text");
  expect_clean_end(server, SIGTERM);
  EXPECT_EQ(manager_.next_message(), "STOPPING=1");
}

TEST_F(FrameworkServer, SaysWhatItCannotDo) {
  const struct {
    Words options;
    int result;
    std::string said;
  } kCases[] = {
      {{"-v"}, 0, "Server Version: " + std::string(kBuildVersion) + "\nBase line: trunk\n"},
      {{"-h", "-x"}, 0, "   -h show help info.\nServer Version"},
      {{"-o"}, 290010018, "unknow cmd argv=-o"},
      {{"-P", "74636"}, 290010018, "-P takes a number from 0 to 65535, not 74636"},
      {{"-d"}, 5165, "use -t to set service type"},
      {local_, 5155, "load brak config fail"},
      {{"-r", "/dev/null/game"}, -1, "change run directory to /dev/null/game fail"},
      {{"-s", "-m"}, 5176, "can't get service type"},
      {{"-m"}, -1, "can't open service manager."},
      {{"-u"}, 0, "uninstall fail. service framework_server is not exist."},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(start(c.options).wait(), exit_code(c.result)) << c.said;
    EXPECT_TRUE(has(output(), c.said)) << output();
  }
  environment_ = {"SYSTEMD_UNIT_PATH=/proc"};
  EXPECT_EQ(start({"-m"}).wait(), exit_code(-1));
  EXPECT_TRUE(has(output(), "install service framework_server fail. err="));
}

TEST_F(FrameworkServer, InstallsAUnitWhoseCommandRuns) {
  write_small_config();
  const std::string unit = folder_.top() + "/units/framework_server_20039_2.service";
  std::filesystem::create_directory(folder_.top() + "/units");
  const Words instance = local_ + Words{"-i", "2"};
  std::filesystem::create_symlink(std::filesystem::path(PROGRAM).parent_path(), "../current");
  const Words linked{"current/framework_server", "-r", "game"};
  ASSERT_EQ(spawn(linked + instance + Words{"-sm"}).wait(), 0);
  EXPECT_TRUE(has(output(), "install service framework_server_20039_2 succ.\n"));
  EXPECT_TRUE(systemd_takes(unit)) << output();
  EXPECT_FALSE(has(output(), "framework_server")) << output();

  const std::string text = content_of(unit);
  EXPECT_TRUE(has(text, "Type=notify\nTimeoutStartSec=infinity\n"));
  EXPECT_TRUE(has(text, "\"" + folder_.top() + "/servers/current/framework_server\"")) << text;
  const std::string command = text.substr(text.find("ExecStart=") + strlen("ExecStart="));
  ChildProcess& service = spawn({"sh", "-c", "cd / && exec " + command});
  EXPECT_EQ(manager_.next_message(), "READY=1") << output();
  EXPECT_EQ(content_of("framework_server.pid"), std::to_string(service.pid()));
  expect_clean_end(service, SIGTERM);

  EXPECT_EQ(start(instance + Words{"-sm", "-n"}).wait(), 0);
  EXPECT_TRUE(has(output(), "install service fail. service framework_server already exist"));
  EXPECT_EQ(content_of(unit), text);
  EXPECT_EQ(start(instance + Words{"-su"}).wait(), 0);
  EXPECT_FALSE(std::filesystem::exists(unit));
}

TEST_F(FrameworkServer, AnArgumentCannotChangeTheUnit) {
  const std::string unit = folder_.top() + "/units/framework_server.service";
  std::filesystem::create_directory(folder_.top() + "/units");
  ASSERT_EQ(start({"-m", "-a", "x\" ; /bin/id %h $HOME\\\nUser=x"}).wait(), 0);
  EXPECT_TRUE(content_of(unit).ends_with(R"("-a" "x\x22 ; /bin/id %%h $$HOME\x5c\x0aUser=x")"
                                         "\n"))
      << content_of(unit);
  EXPECT_TRUE(systemd_takes(unit)) << output();
}

}  // namespace
