// The game's threads call the module, several at once. Meanwhile the start or the proc loop may
// replace it, and a release or the end of the process may end it. The gate (gate.h) keeps these
// apart: a module is replaced only while no call is inside it, and its fini() runs when the last
// call has left it. finish() waits for that, but only for a limited time.
#include "derivuz/kyt_sdk/framework/kytsdk_so/so_decorator.h"

#include <errno.h>
#include <string.h>

#include <cinttypes>
#include <cstdlib>
#include <new>
#include <utility>

#include "commlib/qollib/os/dynamic_module.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/forked_child.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/shortage.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/kytsdk_so/module_services.h"

namespace kyt_sdk_impl {
namespace {

using Answer = KytSdkSoDecorator::Answer;

// How long the proc loop waits for calls that are inside the module.
constexpr std::chrono::milliseconds kReloadPatience(100);

std::atomic<bool (*)()> release_first{nullptr};

// Catches what a module throws. Later would be too late: the exception is destroyed by the module's
// own code, which may be unloaded then.
template <class Call>
Answer ask(Call call, const char* function = calling_function()) {
  return guarded([&]() -> Answer { return call(); }, std::nullopt, function);
}

// Makes exit() end the modules before it destroys the static objects that exist now: a module may
// need its own ones until its fini(). exit() goes backwards, and begins with what was registered or
// created last. So this is called again after each step in which a module may have created further
// static objects.
void finish_before_static_objects() {
  std::atexit([] {
    if (ForkedChild::is_here()) return;
    // The release ends the modules, unless a callback holds it up. It has waited long enough for
    // that callback, so finish() gets no patience.
    if (const auto release = release_first.load()) release();
    KytSdkSoMgr::finish({});
  });
}

}  // namespace

void KytSdkSoMgr::at_exit_release_first(bool (*release)()) { release_first = release; }

KytSdkSoDecorator::KytSdkSoDecorator(KytSdkModuleId id)
    : id_(id), gate_([this] { last_words_ = LastWords{call_fini()}; }) {}

template <class Change>
int32_t KytSdkSoDecorator::when_alone(Change change) {
  const Gate::Closure alone(gate_, kReloadPatience);
  put_off_ = !alone && !gate_.is_sealed();
  if (put_off_) SDK_LOG_LIMITED(kLogError, "so(%d) is still in a call, its reload waits", id_);
  if (!alone) return 0;
  const Answer result = ask(change);
  if (!result) put_off_ = true;  // an exception: there was no memory
  if (activated_) reopen();
  return result.value_or(-1);
}

int32_t KytSdkSoDecorator::load_and_init_so(const Files& files) {
  QOL_File_Lock lock;  // keeps other processes from replacing the module's files meanwhile
  if (const int result = KytSdkFileUtility::open_lock_file(&lock); result != 0) {
    const int error = errno;
    put_off_ |= is_shortage(error);  // what was put off before is still to be done
    SDK_LOG(kLogError, "file lock %s open error when read, ret: %d, error: %s",
            KytSdkFileUtility::kLockFile, result, strerror(error));
    return kLockFileFailed;
  }
  put_off_ = !lock.lock_read_within({});
  return put_off_ ? 0 : when_alone([&] { return follow_file(files); });
}

int32_t KytSdkSoDecorator::unload() {
  return when_alone([this] { return unload_so_if_need(); });
}

int32_t KytSdkSoDecorator::follow_file(const Files& files) {
  QOL_OS::FileVersion version;
  if (const int32_t result = version.read(files.so_path); result != 0) {
    SDK_LOG(kLogError, "so not existed: %s, ret: %d", files.so_path.c_str(), result);
    return kModuleMissing;
  }
  const std::string cfg_path = files.cfg_path.empty() ? "" : QOL_OS::native_path(files.cfg_path);
  if (activated_ && files.so_path == so_path_ && version == version_) return update_conf(cfg_path);

  if (const int32_t result = unload_so_if_need(); result != 0) return result;
  so_path_ = files.so_path;
  version_ = version;
  module_services();  // made first, so that a lack of memory for it leaves no module half started
  if (const int32_t result = load_so(); result != 0) return result;
  int32_t result = create_so_inf();
  if (result == 0) result = init_module(cfg_path);
  if (result != 0) unload_so_if_need();
  return result;
}

int32_t KytSdkSoDecorator::load_so() {
  std::string reason;
  if (library_.load(QOL_OS::native_path(so_path_), &reason)) return 0;
  put_off_ = is_shortage(errno);
  SDK_LOG(kLogError, "fail to load new so: %s, reason: %s", so_path_.c_str(), reason.c_str());
  // In this statistic, each failure adds the module's id, and not 1.
  KytSdkReporter::instance().inc_stat(KytSdkStatId::kModuleLoadFailed,
                                      KytSdkFramework::get_game_id(), 0, id_);
  return kModuleNotLoaded;
}

// Wraps a step of a module's start: if the module finds no memory, it is started again later.
template <class Step>
auto KytSdkSoDecorator::starting(Step step) {
  return [this, step] {
    try {
      return step();
    } catch (const std::bad_alloc&) {
      put_off_ = true;
      throw;
    }
  };
}

int32_t KytSdkSoDecorator::create_so_inf() {
  const auto entry = reinterpret_cast<decltype(&init_so)>(library_.symbol("init_so"));
  if (!entry) {
    SDK_LOG(kLogError, "get_so_inf is NULL, so_path: %s", so_path_.c_str());
    return kModuleWithoutEntry;
  }
  module_ = guarded(starting(entry), nullptr);
  if (module_) return 0;
  SDK_LOG(kLogError, "so_inf is NULL, so_path: %s", so_path_.c_str());
  return kModuleWithoutEntry;
}

int32_t KytSdkSoDecorator::init_module(const std::string& cfg_path) {
  kytsdk_so::KytsdkFactoryInf* const sdk = &module_services();
  const auto init = [&] { return module_->init(cfg_path.c_str(), sdk); };
  const int32_t result = ask(starting(init)).value_or(-1);
  if (result != 0) {
    SDK_LOG(kLogError, "fail to init so: %d, so_path: %s, ret: %d", id_, so_path_.c_str(), result);
    return kModuleRefused;
  }
  finish_before_static_objects();
  had_plugin_init_ = false;
  had_message_ = false;
  activated_ = true;
  SDK_LOG(kLogInfo, "succ to load new so: %s", so_path_.c_str());
  return 0;
}

int32_t KytSdkSoDecorator::update_conf(const std::string& cfg_path) {
  SDK_LOG(kLogInfo, "no need to proc so: %s, last update time: %" PRId64, so_path_.c_str(),
          version_.seconds);
  const int32_t result = ask([&] { return module_->update_conf(cfg_path.c_str()); }).value_or(-1);
  if (result != 0) {
    SDK_LOG(kLogError, "fail to update config, so cfg path: %s, ret: %d", cfg_path.c_str(), result);
    count(KytSdkStatId::kModuleConfigurationRefused);
    return kModuleRefusedConfiguration;
  }
  SDK_LOG(kLogInfo, "succ to update so conf: %s, path: %s", so_path_.c_str(), cfg_path.c_str());
  return 0;
}

int32_t KytSdkSoDecorator::unload_so_if_need() {
  if (!library_.is_loaded()) {
    SDK_LOG(kLogInfo, "so(%d) not loaded already!", id_);
    return 0;
  }
  call_fini();
  if (!library_.unload()) {
    SDK_LOG(kLogError, "fail to unload old so(%d), so_path: %s, reason: %s", id_, so_path_.c_str(),
            QOL_OS::dlerror());
    return kModuleNotUnloaded;
  }
  SDK_LOG(kLogDebug, "succ unload so(%d), so_path: %s", id_, so_path_.c_str());
  return 0;
}

void KytSdkSoDecorator::reopen() {
  const std::lock_guard guard(plugin_mutex_);
  if (init_data_ && !had_plugin_init_) {
    const int32_t result = call_plugin_init().value_or(-1);
    SDK_LOG(result == 0 ? kLogInfo : kLogError, "so init() result: %d", result);
  }
  gate_.open();
}

Answer KytSdkSoDecorator::plugin_init(void* init_data) {
  const std::lock_guard guard(plugin_mutex_);
  // A plugin that is activated again may bring null. Then the data from before stays.
  if (!init_data_ || init_data) init_data_ = init_data;
  const Gate::Visit visit(gate_);
  return visit ? call_plugin_init() : std::nullopt;
}

Answer KytSdkSoDecorator::call_plugin_init() {
  had_plugin_init_ = true;
  const Answer answer = ask([this] { return module_->plugin_init(*init_data_); });
  finish_before_static_objects();
  return answer;
}

template <class Call>
Answer KytSdkSoDecorator::forward(Call call) {
  const Gate::Visit visit(gate_);
  if (!visit) {
    SDK_LOG_LIMITED(kLogDebug, "the so id: %d is non-activated", id_);
    return {};
  }
  const Answer answer = ask(call);
  // With its first message, a module may have created static objects inside of functions.
  if (!had_message_ && !had_message_.exchange(true)) finish_before_static_objects();
  return answer;
}

Answer KytSdkSoDecorator::on_client_msg(void* message) {
  return forward([&] { return module_->on_client_msg(message); });
}

Answer KytSdkSoDecorator::on_server_msg(const kytsdk_so::ServerMsgFrame& message) {
  return forward([&] { return module_->on_server_msg(&message); });
}

Answer KytSdkSoDecorator::finish(std::chrono::milliseconds patience) {
  gate_.seal(patience);
  return last_words_.exchange({}).answer;
}

Answer KytSdkSoDecorator::call_fini() {
  if (!module_) return {};
  activated_ = false;
  const Answer answer = ask([this] { return std::exchange(module_, nullptr)->fini(); });
  if (answer != 0) SDK_LOG(kLogError, "so fini fail, so_path: %s", so_path_.c_str());
  return answer;
}

}  // namespace kyt_sdk_impl
