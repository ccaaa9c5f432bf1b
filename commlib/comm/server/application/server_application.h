// Comm_Svrd_Appliction: the base class of a server. It reads the command line and the
// configuration, starts the log, the bus, the bills and the timers, runs the server's own loop, and
// ends everything again.
//
//   class GameServer : public Comm_Svrd_Appliction {
//     int init_app() override {
//       return Comm_Stat_Monitor::instance().init_stat_file(get_own_service());
//     }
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
// Without the call of init_stat_file(), neither the framework nor the server counts anything.
//
// examples/framework_server is a whole server. Everything happens on the thread that calls run().
// Only the flags may be read and set from any thread.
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
  // The application of this process. Null until its run() is called.
  static Comm_Svrd_Appliction* instance();

  virtual ~Comm_Svrd_Appliction();

  // Does what the command line says. Returns the exit code of the process: the result of the step
  // with which the start failed, or else that of run_instance(). If a signal ends the start,
  // returns 0.
  int run(int argc, char** argv);

  // Loads the files of the framework and of the application again. Returns 0, or the result of the
  // step that failed. After a failure, is_reload_pending() is true again half a minute later.
  int reload_config(const std::vector<std::string>& files);

  // Becomes false when SIGTERM or SIGINT comes, when the terminal ends, and by set_running(false).
  // That also ends every wait for a configuration server and every wait of the start, such as those
  // inside init_app() (see interruption.h). set_running(true) only sets the flag again: later waits
  // for a configuration server still end at once.
  bool is_running() const { return !ending_; }
  void set_running(bool running);

  // True if new configuration files have come. The main loop must then call reload_config(). The
  // list has the names of these files, and of the files whose last reload has failed.
  bool is_reload_pending() const { return reload_pending_; }
  void set_reload_pending(bool pending) { reload_pending_ = pending; }
  std::vector<std::string>& updated_config_files() { return updated_config_files_; }

  // A flag for the server's own use. The framework doesn't look at it.
  virtual bool get_run_state() const { return run_state_; }
  void set_run_state(bool state) { run_state_ = state; }

  const std::string& get_app_name() const { return app_name_; }  // without ".exe"
  const std::string& get_exe_path() const { return exe_path_; }
  ServicesId get_own_service() const { return own_service_; }

  // Returns "dazevar" for the bus daemon; "brakmainsvr" for the service of type 20006, if its
  // program's name begins with "mainsvr"; or else "appframework".
  const char* get_app_kind_name() const;

  // The framework itself doesn't use these two numbers.
  static uint32_t get_type_based_id();  // the service's type * 100 + 1
  static uint32_t get_j_number();       // the number of the option -j, or 10 without it

  // Whether this is the bus daemon, which serves the other end of the bus. The name of its program
  // begins with "dazevar".
  bool is_bus_daemon() const;
  bool runs_in_kubernetes() const { return in_kubernetes_; }

  // Null until the start has opened the bus. A server of the kind "brakmainsvr" has no bus.
  Brak_MMAP_BusPipe* bus_pipe() const { return bus_pipe_; }

  // Writes the server's statistics lines. They are built like bills, but have a file of their own
  // and no filter. For bills there is CommBillRecord::instance().
  CommBillRecord& stat_record() { return stat_record_; }

  // Counts how long something took: under `first_id` if below 100 ms, under `first_id` + 1 if below
  // 500 ms, + 2 if below 1000 ms, and otherwise + 3. The classify id (see stat_file.h) is 1 for a
  // success, and otherwise 2.
  static void record_cost_stat(uint32_t first_id, QOL_Time_Value start, QOL_Time_Value end,
                               bool success);

  static int get_log_level();
  static int set_log_level(int level);  // returns the old level
  static int get_log_head_flags();
  static void set_log_head_flags(int flags);

  // Sets what -m writes about the service. Must be called before run(). Null leaves a text as it
  // is.
  void set_service_desc(const char* display_name, const char* description);

  void daemon_init() const;  // sets the title of the terminal's window

 protected:
  // A server must have these functions. If init_app() or app_reload_config() returns another result
  // than 0, the start or the reload has failed. run_instance() returns the exit code.
  virtual int init_app() = 0;
  virtual int run_instance() = 0;
  virtual int app_reload_config() = 0;

  // A server may have these functions. proc_custom_start_argv() gets argv[0], and the arguments
  // that the framework doesn't know. A server without this function refuses such arguments.
  virtual int proc_custom_start_argv(int argc, char** argv);
  virtual int merge_app_cfg_file() { return 0; }  // for -x
  virtual int load_app_conf() { return 0; }       // at the start and at each reload
  // The last step of a reload. Gets the names that reload_config() was given.
  virtual int reload_cfg_file_list(const std::vector<std::string>&) { return 0; }
  virtual void exit_app() {}                 // after run_instance(), but not after a failed start
  virtual int user_hook_int() { return 0; }  // the framework doesn't call these two hooks
  virtual void user_hook_void() {}

  // The framework's own steps. A server may override them to add to them.
  virtual int init_instance();
  virtual int reload_instance();
  virtual int exit_instance();
  virtual void app_exit();

  // Sets what signals do to the process. SIGPIPE and SIGXFSZ are ignored, so that a write returns
  // an error instead.
  static void install_console_handler();

 private:
  // Returns the exit code, or nothing if the server shall run.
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
