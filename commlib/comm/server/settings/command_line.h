// The command line of a server on the framework.
//
//   gamesvr -r /srv/game -t 20039 -I 7 -P 9100      it says itself who it is
//   gamesvr -r /srv/game -t 20039 -i 2 -a 10.0.0.5  a configuration server tells it
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "commlib/comm/services_id.h"

inline constexpr char kFrameworkBaseLine[] = "trunk";

struct CommandLine {
  static CommandLine read(int argc, char** argv);

  bool numbers_fit = true;  // false when one doesn't fit its option; the log says which

  // What to do instead of running. Behind -h and -v nothing is read.
  bool show_usage = false;    // -h
  bool show_version = false;  // -v
  bool merge_only = false;    // -x
  bool install = false;       // -m
  bool uninstall = false;     // -u

  std::string run_dir;          // -r, else the working folder; absolute
  bool run_as_service = false;  // -d
  bool multi_instance = false;  // -s: type and index are part of the service's name
  bool reset_bus = false;       // -n: the frames in the bus file are thrown away

  // Who it is.
  ServicesId service;                 // -t, -I
  bool has_own_id = false;            // -I
  uint64_t service_index = 1;         // -i: which one of its type
  uint16_t listen_port = 0;           // -P
  bool deploys_by_game = false;       // -D: the index counts within one game
  uint32_t deploy_game_id = 0;        // -g
  uint32_t light_app_id = INT32_MAX;  // -A; this one stands for none

  // Whom it asks.
  bool uses_cfgsvr = false;      // -p, and each of the next three
  std::string cfgsvr_address;    // -a
  bool has_domain = false;       // -y
  std::string cfgsvr_domain;     // -y
  bool cfgsvr_is_slave = false;  // -c: that server assigns no other

  // For the application.
  bool z_switch = false;
  uint32_t j_number = 0;
  std::vector<char*> left_over;  // the program, and what is no option of the framework's

  // The arguments that start the same server from anywhere, as a service.
  std::vector<std::string> service_arguments;
};

std::string usage_text(std::string_view program);
std::string version_banner();
