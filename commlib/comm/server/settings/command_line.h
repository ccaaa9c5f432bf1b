// The command line of a server on the framework.
//
//   gamesvr -r /srv/game -t 20039 -I 7 -P 9100      runs as service 7 of type 20039
//   gamesvr -r /srv/game -t 20039 -i 2 -a 10.0.0.5  asks a configuration server which service it is
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "commlib/comm/server/statistics/stat_ids.h"
#include "commlib/comm/services_id.h"

inline constexpr char kFrameworkBaseLine[] = "trunk";

struct CommandLine {
  static CommandLine read(int argc, char** argv);

  bool numbers_fit = true;  // false if a number doesn't fit its option; the log says which

  // What to do instead of running. The arguments behind -h or -v are not read.
  bool show_usage = false;    // -h
  bool show_version = false;  // -v
  bool merge_only = false;    // -x: completes the configuration files, or makes them
  bool install = false;       // -m: writes a unit for systemd
  bool uninstall = false;     // -u: stops and removes the unit

  std::string run_dir;          // -r, or else the working folder; absolute
  bool run_as_service = false;  // -d: systemd is told when the server is ready, and when it stops
  bool multi_instance = false;  // -s: the systemd service's name has the type and the index
  bool reset_bus = false;       // -n: the frames in the bus file are thrown away

  // Which service the server is.
  ServicesId service;                         // -t and -I: its type and its id
  bool has_own_id = false;                    // -I
  uint64_t service_index = 1;                 // -i: the number of this instance within its type
  uint16_t listen_port = 0;                   // -P: the service's port in cfg/svcid.xml
  bool deploys_by_game = false;               // -D: -i is a number within one game, which -g names
  uint32_t deploy_game_id = 0;                // -g
  uint32_t light_app_id = comm::kNoLightApp;  // -A: see stat_ids.h

  // Which configuration servers it asks: see config_client/server_addresses.h.
  bool uses_cfgsvr = false;      // -p; -a, -y and -c set it, too
  std::string cfgsvr_address;    // -a
  bool has_domain = false;       // -y
  std::string cfgsvr_domain;     // -y
  bool cfgsvr_is_slave = false;  // -c: the server at the address of -a is also the slave

  // What only the application uses.
  bool z_switch = false;         // -z
  uint32_t j_number = 0;         // -j
  std::vector<char*> left_over;  // argv[0], and the arguments that the framework doesn't know

  // The arguments with which systemd starts the same server from any folder.
  std::vector<std::string> service_arguments;
};

std::string usage_text(std::string_view program);
std::string version_banner();
