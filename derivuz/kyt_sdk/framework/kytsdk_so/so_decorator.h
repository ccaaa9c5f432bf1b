// KytSdkSoDecorator: the place of one module, which one version after the other takes.
//
// Any thread asks the module, and ends it. Versions are changed by one thread at a time.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>

#include "commlib/qollib/os/file/file_version.h"
#include "commlib/qollib/os/private_module.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/gate.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"
#include "include/kyt_sdk/module.h"

namespace kyt_sdk_impl {

class KytSdkSoDecorator : public QOL_NON_Copyable {
 public:
  using Answer = KytSdkSoMgr::Answer;

  struct Files {
    std::string so_path;
    std::string cfg_path;  // empty for none
  };

  explicit KytSdkSoDecorator(KytSdkModuleId id);
  KytSdkModuleId id() const { return id_; }

  // Another file than the one that is loaded takes its place, and the old one goes first. For the
  // same file the module gets update_conf(). When there is no file, all stays as it is.
  int32_t load_and_init_so(const Files& files);
  int32_t unload();
  bool is_activated() const { return activated_; }

  // Whether the last of these two was not done, for a reason that passes.
  bool is_put_off() const { return put_off_; }

  Answer plugin_init(void* init_data);
  Answer on_client_msg(void* message);
  Answer on_server_msg(const kytsdk_so::ServerMsgFrame& message);
  Answer finish(std::chrono::milliseconds patience);

 private:
  template <class Change>
  int32_t when_alone(Change change);
  int32_t follow_file(const Files& files);
  template <class Step>
  auto starting(Step step);
  int32_t load_so();
  int32_t create_so_inf();
  int32_t init_module(const std::string& cfg_path);
  int32_t update_conf(const std::string& cfg_path);
  int32_t unload_so_if_need();
  void reopen();

  template <class Call>
  Answer forward(Call call);
  Answer call_plugin_init();
  Answer call_fini();

  const KytSdkModuleId id_;
  std::atomic<bool> activated_{false};  // its init has succeeded, and it has had no fini
  bool put_off_ = false;
  std::atomic<bool> had_message_{false};

  // What fini said at the end, until finish() takes it. Aligned, or clang asks for libatomic.
  struct alignas(8) LastWords {
    Answer answer;
  };
  std::atomic<LastWords> last_words_;

  Gate gate_;  // guards these four
  QOL_OS::PrivateModule library_;
  kytsdk_so::KytsdkSoInf* module_ = nullptr;
  std::string so_path_;
  QOL_OS::FileVersion version_;

  // Held while the gate opens too: else a plugin that starts in that moment would be missed.
  std::mutex plugin_mutex_;
  std::optional<void*> init_data_;  // once the plugin has started
  bool had_plugin_init_ = false;
};

}  // namespace kyt_sdk_impl
