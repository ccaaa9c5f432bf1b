// KytSdkUicPlugin checks what players write: by the backend, or by the game's vocabulary
// when the backend is silent.
//
//   UicClientMsg message = {UicMsgType::kChat, &input};
//   KytSdkUicPlugin::instance().on_client_msg(&message);    // 0: taken
//   ...
//   the callback gets a KytSdkUicCallbackInfo
//
// The first init() that succeeds decides which callback gets the verdicts. If a text comes before
// that, the plugin calls init() itself.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>

#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/input_handler.h"
#include "derivuz/kyt_sdk/uic/pending/callback_executor.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"
#include "derivuz/kyt_sdk/uic/word_files.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {

class KytSdkUicPlugin : public IKytSdkPlugin {
 public:
  static constexpr KytSdkPluginId kId = KytSdkPluginId::kUserInputCheck;
  using Message = UicClientMsg;

  static KytSdkUicPlugin& instance();

  // Returns 0, a code of check_readiness(), or -1 if the engine can't be set up.
  int32_t init(void* argument) override;

  // If a module has taken over the check, returns its answer. Otherwise returns -1 if the message
  // is wrong, -7 if the check can't start, or else what the function for this type of message
  // returns: 0 if all went well.
  int32_t on_client_msg(void* message) override;
  int32_t on_server_msg(const ServerMsgFrame& message) override;

  int32_t update_conf() override;
  void proc() override;
  int32_t stop() override;
  int32_t finish() override;

 private:
  KytSdkUicPlugin() : IKytSdkPlugin(kId) {}

  int32_t handle(const UicClientMsg& message);
  int32_t handle_get_check_uic_plugin_ready(UicPluginReadyInfo* ready) const;
  void dump_if_due();

  UicEngineMgr check_engine_;
  WordFiles word_files_{&check_engine_};
  UicUserInputInfoMgr user_input_mgr_;
  UicCallbackExecutor callback_executor_;
  UicTimeOutProc answer_locally_{check_engine_, callback_executor_, &user_input_mgr_.counters()};
  BackendVerdicts backend_verdicts_{check_engine_, callback_executor_, &answer_locally_};
  UicInputHandler input_handler_{check_engine_, &answer_locally_, &user_input_mgr_};

  std::mutex start_mutex_;    // held by init(), which can take seconds
  QOL_Time_Value last_dump_;  // uptime; only proc() uses it

  // The time-out that update_conf() logged last. Texts take theirs from the configuration.
  std::atomic<uint32_t> logged_timeout_{0};
};

}  // namespace kyt_sdk_impl
