#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/process/random.h"
#include "derivuz/kyt_sdk/base/process/thread_start.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/own_messages.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"
#include "derivuz/kyt_sdk/link/address/network_detection.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"

namespace kyt_sdk_impl {

KytSdkCfgTask& KytSdkCfgTask::instance() {
  static auto* const task = new KytSdkCfgTask;  // the proc loop may still ask while it ends
  return *task;
}

int32_t KytSdkCfgTask::start_task() {
  const std::lock_guard guard(mutex_);
  if (state_ != kNotStarted) return 0;
  // Game servers that start together don't ask the backend at the same moment.
  const auto first_wait = static_cast<int32_t>(kyt_sdk_random() % 5 + 1);
  next_pass_ = QOL_OS::get_uptime() + QOL_Time_Value(first_wait);
  uint32_t thread_id = 0;
  const int32_t result =
      KytSdkProcessUtility::activate_adapt_thread_stack(this, 20190415, &thread_id, 1 << 20);
  if (result != 0) {
    SDK_LOG(kLogError, "fail to activate thread, ret: %d", result);
    return result;
  }
  state_ = kRunning;
  SDK_LOG(kLogDebug, "succ to activate cfg thread");
  return 0;
}

int32_t KytSdkCfgTask::fini() {
  constexpr std::chrono::milliseconds kPatience(500);
  {
    std::unique_lock lock(mutex_);
    if (state_ == kNotStarted || state_ == kJoined) return 0;
    if (state_ == kRunning) state_ = kEnding;
    changed_.notify_all();
    if (!changed_.wait_for(lock, kPatience, [this] { return state_ == kEnded; })) {
      SDK_LOG(kLogError, "the cfg thread is busy and ends later");
      return -1;
    }
    state_ = kJoined;
  }
  if (const int32_t result = join_thread(); result != 0) {
    SDK_LOG(kLogError, "pthread join error, ret: %d", result);
    return -1;
  }
  SDK_LOG(kLogInfo, "cfgtask stopped successfully");
  return 0;
}

void KytSdkCfgTask::set_file_update_flags() {
  SDK_LOG(kLogInfo, "begin to set file update flag");
  count(KytSdkStatId::kFileUpdateFlag, 1);
  file_update_flag_ = true;
}

void KytSdkCfgTask::clear_file_update_flags() {
  SDK_LOG(kLogInfo, "begin to clear file update flag");
  count(KytSdkStatId::kFileUpdateFlag, 2);
  file_update_flag_ = false;
}

bool KytSdkCfgTask::wait_for_next_pass() {
  // It looks at the clock again and again, since a machine may sleep meanwhile.
  constexpr std::chrono::milliseconds kLook(300);
  std::unique_lock lock(mutex_);
  while (state_ == kRunning && QOL_OS::get_uptime() < next_pass_) changed_.wait_for(lock, kLook);
  return state_ == kRunning;
}

int32_t KytSdkCfgTask::svc() {
  constexpr QOL_Time_Value kBetweenPasses(30);
  SDK_LOG(kLogInfo, "sdkcfgtask start run, thread id: %u, wait time: %u", thread_id(),
          (next_pass_ - QOL_OS::get_uptime()).seconds());
  while (wait_for_next_pass()) {
    next_pass_ = QOL_OS::get_uptime() + kBetweenPasses;
    guarded([this] { return run_pass(), 0; }, 0);
  }
  SDK_LOG(kLogInfo, "cfg task stop, thread id: %u", thread_id());
  const std::lock_guard guard(mutex_);
  state_ = kEnded;
  changed_.notify_all();
  return 0;
}

void KytSdkCfgTask::run_pass() {
  report_version_if_due();
  if (!is_network_settled()) detect_network_and_environment_type(false);
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
  count(KytSdkStatId::kVocabularyKind, KytSdkVocabularyChoice::is_use_enc_vocabulary() ? 2 : 1);
}

void KytSdkCfgTask::report_version_if_due() {
  const int64_t now = QOL_OS::gettimeofday().seconds();
  const int64_t interval = KytSdkFramework::get_report_version_interval();
  if (now >= last_version_report_ && now - last_version_report_ < interval) return;
  last_version_report_ = now;
  KytSdkFrameworkHelper::send_version_report_v3(KytSdkFramework::get_game_id());
}

}  // namespace kyt_sdk_impl
