// KytSdkSoDecorator holds one processing module, and replaces it when its file changes.
//
// Any thread may call the module or end it. Only one thread at a time may load or unload it.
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

  // Loads the module from its file. If another file is loaded, that module ends first. If this file
  // is loaded already, the module only gets update_conf(). If the file is missing, nothing changes.
  int32_t load_and_init_so(const Files& files);
  int32_t unload();

  // Whether a load or an unload had to be put off, and another try may succeed. Both return 0 when
  // they have to wait for a lock or for a call that is inside the module.
  bool is_put_off() const { return put_off_; }

  bool is_activated() const { return activated_; }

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

  // The answer of fini(), until finish() takes it. Without the alignment, clang would need
  // libatomic.
  struct alignas(8) LastWords {
    Answer answer;
  };
  std::atomic<LastWords> last_words_;

  Gate gate_;  // guards the next four
  QOL_OS::PrivateModule library_;
  kytsdk_so::KytsdkSoInf* module_ = nullptr;
  std::string so_path_;
  QOL_OS::FileVersion version_;

  // Guards init_data_, and is held while the gate opens. Otherwise a plugin that starts at that
  // moment could find the gate closed, and come too late for reopen(): the module would never get
  // its plugin_init().
  std::mutex plugin_mutex_;
  std::optional<void*> init_data_;  // empty until the plugin starts
  bool had_plugin_init_ = false;
};

}  // namespace kyt_sdk_impl
