// Comm_Svrd_Appliction: the base of a server. It brings the command line, configuration, log, bus,
// bills, timers and statistics up, runs the server's own loop, and takes them down again.
//
//   class GameServer : public Comm_Svrd_Appliction {
//     int init_app() override { ... }
//     int app_reload_config() override { ... }
//     int run_instance() override {
//       while (is_running()) {
//         if (is_reload_pending()) reload_config(updated_config_files());
//         ...                                      // frames of bus_pipe(), the reactor
//         QOL_Timer_Queue::instance()->expire();   // at least ten times a second
//       }
//       return 0;
//     }
//   };
//   int main(int argc, char** argv) { return GameServer().run(argc, argv); }
//
// examples/framework_server is a whole one. Everything happens on the thread that calls run();
// the flags may be read and set from any.
#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "commlib/comm/bill/bill_record.h"
#include "commlib/comm/server/application/server_bills.h"
#include "commlib/comm/server/application/system_service.h"
#include "commlib/comm/server/application/timer_handler.h"
#include "commlib/comm/services_id.h"
#include "commlib/qollib/server/server_toolkit.h"

class Comm_Svrd_Appliction : public QOL_Server_Toolkit {
 public:
  // The one whose run() was called; null before that.
  static Comm_Svrd_Appliction* instance();

  virtual ~Comm_Svrd_Appliction();

  // Does what the command line says, and gives the process's exit code: that of the step of the
  // start that failed, else that of run_instance(). A start that a signal ends gives 0.
  int run(int argc, char** argv);

  // Loads the framework's files and the application's again. The result of the step that failed;
  // half a minute later a reload is pending again, then.
  int reload_config(const std::vector<std::string>& files);

  // It runs until SIGTERM, SIGINT or the end of its terminal. Clearing this also ends every wait
  // for a configuration server, and the waits of a start, those of init_app() too (interruption.h).
  bool is_running() const { return !ending_; }
  void set_running(bool running);

  // New configuration files have come; the main loop loads them. The list names them, and those
  // whose reload has failed so far.
  bool is_reload_pending() const { return reload_pending_; }
  void set_reload_pending(bool pending) { reload_pending_ = pending; }
  std::vector<std::string>& updated_config_files() { return updated_config_files_; }

  // For the server's own use.
  virtual bool get_run_state() const { return run_state_; }
  void set_run_state(bool state) { run_state_ = state; }

  const std::string& get_app_name() const { return app_name_; }  // without ".exe"
  const std::string& get_exe_path() const { return exe_path_; }
  const char* get_app_kind_name() const;
  ServicesId get_own_service() const { return own_service_; }
  static uint32_t get_type_based_id();
  static uint32_t get_j_number();  // 10 unless given

  // False for the bus daemon, whose name begins with "dazevar": it serves the bus's other end.
  bool uses_bus() const;
  bool runs_in_kubernetes() const { return in_kubernetes_; }
  Brak_MMAP_BusPipe* bus_pipe() const { return bus_pipe_; }  // null for the kind "brakmainsvr"

  // Bills are written with CommBillRecord::instance(). These lines have a file of their own, and
  // no filter.
  CommBillRecord& stat_record() { return stat_record_; }

  // Counts under `first_id` + 0, 1, 2 or 3: below 100, 500 or 1000 ms, or above.
  static void record_cost_stat(uint32_t first_id, QOL_Time_Value start, QOL_Time_Value end,
                               bool success);

  static int get_log_level();
  static int set_log_level(int level);  // gives the previous one
  static int get_log_head_flags();
  static void set_log_head_flags(int flags);

  // Before run(): what -m writes about the service. Null leaves a text as it is.
  void set_service_desc(const char* display_name, const char* description);

  void daemon_init() const;  // names the terminal's window

 protected:
  // What a server supplies. Any result but 0 fails the start, or the reload.
  virtual int init_app() = 0;
  virtual int run_instance() = 0;
  virtual int app_reload_config() = 0;

  // What it may supply.
  virtual int proc_custom_start_argv(int argc, char** argv);  // what is left over; refuses any
  virtual int merge_app_cfg_file() { return 0; }              // for -x
  virtual int load_app_conf() { return 0; }                   // at the start and at each reload
  virtual int reload_cfg_file_list(const std::vector<std::string>&) { return 0; }
  virtual void exit_app() {}
  virtual int user_hook_int() { return 0; }  // the framework calls neither
  virtual void user_hook_void() {}

  // The framework's own part (framework_instance.cpp), for a server that adds to it.
  virtual int init_instance();
  virtual int reload_instance();
  virtual int exit_instance();
  virtual void app_exit();

  // Sets what signals do to the process. SIGPIPE and SIGXFSZ are ignored: writes give an error.
  static void install_console_handler();

 private:
  // Nothing when the server is to run; else the exit code.
  std::optional<int> proc_start_args(int argc, char** argv);
  int create_app_base_name(const char* exe_path);
  int merge_cfg_file();
  int init_service_name();
  int do_run();
  int start();
  int reload();

  bool is_main_server() const;
  int enter_run_dir();
  int init_config();
  int init_bus_pipe();
  int init_timer_handler();
  void init_log_and_bill();
  void apply_config();

  std::string app_name_;
  std::string exe_path_;
  SystemService service_;
  ServicesId own_service_;
  bool in_kubernetes_ = false;

  std::atomic<bool> ending_{false};
  std::atomic<bool> run_state_{true};
  std::atomic<bool> reload_pending_{false};
  std::vector<std::string> updated_config_files_;

  Brak_MMAP_BusPipe* bus_pipe_ = nullptr;
  std::optional<Comm_Timer_Handler> timer_handler_;
  CommBillOutput stat_output_;
  CommBillRecord stat_record_{stat_output_};
  std::optional<ServerBills> bills_;
  std::optional<ServerBills> stat_lines_;
};
