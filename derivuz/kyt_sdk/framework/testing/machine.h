// Machine: a game server's machine, with a backend at data.test.
//
//   Machine machine;
//   EXPECT_EQ(Machine::init(), 0);
//   EXPECT_TRUE(eventually([&] { return machine.received(commands::kTokenReport) > 0; }));
//   sdk.fini(0);
//
// The library starts only once in a process, so each test needs a process of its own
// (fresh_process.h).
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <string>

#include "derivuz/kyt_sdk/framework/function_table.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"
#include "testing/network/fixed_resolver.h"

namespace kyt_sdk_impl {

inline const KytSdkFrameworkInterf& sdk = framework_functions();

struct Machine {
  Machine() { EXPECT_EQ(chdir(root.path().c_str()), 0); }
  ~Machine() { EXPECT_EQ(chdir("/"), 0); }

  static void write_file(const char* name, const std::string& content) {
    std::ofstream(name) << content;
  }

  static int32_t init(bool start_proc_thread = false) {
    return init_as(20001, "games-token", "data.test", start_proc_thread);
  }
  static int32_t init_as(uint32_t game_id, const char* token, const char* data_proxy,
                         bool start_proc_thread = false) {
    const ProxyDomains domains = {data_proxy, "", "", ""};
    return sdk.init(nullptr, game_id, token, start_proc_thread, &domains, kOtherNetwork,
                    kProductEnvironment, /*interface_version=*/3);
  }

  static void pass() { sdk.proc(nullptr); }

  // How many messages with this command the backend has received.
  size_t received(uint32_t command) {
    return std::ranges::count(backend.wait_for_messages(0), command, &WireMessage::command);
  }

  TempRoot root;
  StandInBackend backend;
  FixedResolver names{{{"data.test", {backend.ip()}}}};
};

// The content of kyt_sdk_local_conf.xml, in which the operator overrides what the game says.
inline std::string local_config(const char* game_id, const char* domain, const char* more = "") {
  return std::string("<LocalConfig><game_id_>") + game_id + "</game_id_><auth_token_>file-token" +
         "</auth_token_><data_proxy_domain_>" + domain + "</data_proxy_domain_>" + more +
         "</LocalConfig>";
}

}  // namespace kyt_sdk_impl
