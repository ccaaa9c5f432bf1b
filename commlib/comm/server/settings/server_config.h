// Comm_Svrd_Config: a server's command line and the framework's two files, cfg/braksvrd.xml and
// cfg/framework.xml.
//
//   const auto files = Comm_Svrd_Config::instance().files();
//   use(files->framework.timer_conf_.timer_prec_ms_);
//
// The command line is read before other threads start. The files are a snapshot that any thread may
// take. It doesn't change while the main thread reloads the files.
#pragma once

#include <sys/types.h>

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <set>
#include <string>

#include "commlib/comm/protocol/brak_config.ksb.h"
#include "commlib/comm/protocol/framework_config.ksb.h"
#include "commlib/comm/server/settings/command_line.h"
#include "commlib/comm/version.h"
#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/thread/snapshot.h"

// Returns the first `count` numbers of a list in a record. Records are packed, so the list may not
// be aligned, and can't be passed as an array.
std::set<uint32_t> set_of(const void* numbers, uint32_t count);

class Comm_Svrd_Config : public QOL_NON_Copyable {
 public:
  // The two files, and lists that are made of them. Until the files are loaded, it has the
  // defaults.
  struct Files {
    Files();

    brak_config brak;
    framework_config framework;

    // Lists of `framework`, for quick searches.
    std::set<uint32_t> monitored_uins;
    std::set<uint32_t> monitored_commands;
    std::set<std::array<uint32_t, 3>> trace_items;  // sender's type, receiver's type, game
  };

  static Comm_Svrd_Config& instance();
  static void delete_instance();

  Comm_Svrd_Config();

  // Reads the command line. Returns 0, or kUnknownArgument if a number doesn't fit its option.
  int32_t proc_start_arg(const std::string& app_name, int argc, char** argv);
  const CommandLine& command_line() const { return command_line_; }

  static const char* get_version() { return kBuildVersion; }
  static const char* get_base_line() { return kFrameworkBaseLine; }

  static constexpr mode_t kLogFolderMode = 0755;  // a log collector may run as another user
  std::string log_base() const { return command_line_.run_dir + "/log/" + app_name_; }
  std::string brak_config_path() const { return cfg_folder() + "braksvrd.xml"; }
  std::string framework_config_path() const { return cfg_folder() + "framework.xml"; }
  std::string app_config_path() const { return cfg_folder() + app_name_ + "_config.xml"; }

  // These load both files. They return 0, kBusConfigNotLoaded or kFrameworkConfigNotLoaded. If one
  // file fails to load, nothing changes.
  int32_t init() { return load_config(); }
  int32_t reload();
  std::shared_ptr<const Files> files() const { return files_.current(); }

  // Returns the service that braksvrd.xml names. If the command line gives an id, or the files are
  // not loaded yet, returns the service that the command line names.
  ServicesId own_service() const;

  // Writes `service` into braksvrd.xml. Returns 0, or the file's result if it can't be loaded or
  // saved.
  int32_t update_brak_self_svcid(ServicesId service) const;

  bool is_monitor_uin(uint32_t uin) const { return files()->monitored_uins.contains(uin); }
  bool is_monitor_cmd(uint32_t cmd) const { return files()->monitored_commands.contains(cmd); }

  // Tells whether a frame matches one of the configured trace items. In an item, 0 stands for any
  // sender or any receiver (not for both at once), and for any game.
  bool is_trace_data(uint32_t sender_type, uint32_t receiver_type, uint32_t game_id) const;

  // Returns the first threshold that is configured for these commands and all games, or 0.
  uint32_t get_cmd_overload_threshold(uint32_t main_command, uint32_t classify_command) const;

 private:
  std::string cfg_folder() const { return command_line_.run_dir + "/cfg/"; }
  int32_t load_config();

  std::string app_name_;
  CommandLine command_line_;
  std::atomic<bool> loaded_{false};
  QOL_LIB::Snapshot<Files> files_;
};

// The command line of this process.
inline const CommandLine& command_line() { return Comm_Svrd_Config::instance().command_line(); }
