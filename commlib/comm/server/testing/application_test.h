// ApplicationTest: a test that runs a server on the test's thread, and is the server's main loop.
//
//   EXPECT_EQ(run([&] { tick(); EXPECT_...; }), 0);
#pragma once

#include "commlib/comm/server/application/server_application.h"
#include "commlib/comm/server/testing/config_client_test.h"
#include "commlib/comm/server/testing/counted_statistics.h"

// Notes which hooks are called, also in the log. The hook that `failing` names returns 77, or
// throws if its name has a '!' behind it.
struct NotingServer : Comm_Svrd_Appliction {
  int note(const std::string& hook) {
    calls += calls.empty() ? hook : " " + hook;
    QOL_LOG(QOL_LIB::kLogTrace, "hook %s", hook.c_str());
    if (hook + "!" == failing) throw std::bad_alloc();
    return hook == failing ? 77 : 0;
  }

  int merge_app_cfg_file() override { return note("merge"); }
  int load_app_conf() override { return note("load"); }
  int init_app() override { return note("init"); }
  int app_reload_config() override { return note("reload"); }
  int reload_cfg_file_list(const std::vector<std::string>&) override { return note("files"); }
  void exit_app() override { note("exit"); }
  int run_instance() override {
    const int result = note("run");
    if (loop) loop();
    return result;
  }

  std::function<void()> loop;
  std::string calls;
  std::string failing;
};

class ApplicationTest : public ConfigClientTest {
 protected:
  static constexpr uint32_t kUnclassified = QOL_Server_Status::kUnclassified;

  ApplicationTest() {
    edit_config<brak_config>("cfg/braksvrd.xml", [](brak_config& brak) {
      brak.comm_cfg.recv_pipe_len = brak.comm_cfg.send_pipe_len = 3 << 20;
      brak.self_cfg.self_svr_info = {{}, 20039, 7, 0};
    });
    edit([](framework_config& config) { config.trans_info_.trans_num_ = 0; });
  }
  ~ApplicationTest() override {
    for (const int number : {SIGTERM, SIGINT, SIGHUP, SIGPIPE, SIGXFSZ}) signal(number, SIG_DFL);
  }

  static void edit(const std::function<void(framework_config&)>& change) {
    edit_config<framework_config>("cfg/framework.xml", change);
  }

  // Runs a new server.
  int run(std::function<void()> loop, const std::string& line = "gamesvr -t 20039 -I 7 -P 9100") {
    server_.emplace();
    server_->loop = std::move(loop);
    server_->failing = failing_;
    Arguments arguments(line);
    return server_->run(arguments.argc(), arguments.argv());
  }

  void tick(std::chrono::milliseconds after = std::chrono::milliseconds(100)) {
    clock_.advance(after);
    QOL_Timer_Queue::instance()->expire();
  }

  // Returns the contents of all files in log/ whose names begin with this text.
  static std::string written_to(const std::string& beginning) {
    std::string text;
    for (const auto& [name, content] : files_in("log"))
      text += name.starts_with(beginning) ? content : "";
    return text;
  }
  static bool in_log(const std::string& text) {
    return written_to("").find(text) != std::string::npos;
  }

  CountedStatistics counted_;
  std::string failing_;
  std::optional<NotingServer> server_;
};
