// This thread meets other threads in two places.
//
// A release interrupts it and waits for its end, but not for long, since the thread may be waiting
// for a name server or a disk.
//
// The proc loop reloads the files that this thread has put into the folder. The thread counts its
// updates in file_updates_. A reload notes that number before it begins: so files that come during
// a reload cause another one.
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"

#include <memory>
#include <utility>

#include "commlib/qollib/os/file/file_replacement.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/process/random.h"
#include "derivuz/kyt_sdk/base/process/thread_start.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/own_messages.h"
#include "derivuz/kyt_sdk/framework/update/download/config_query.h"
#include "derivuz/kyt_sdk/framework/update/download/file_update.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/link/network_detection.h"

namespace kyt_sdk_impl {
namespace {

// Runs one step of a pass. An exception ends only this step. Once a release has interrupted the
// thread, no further step begins.
template <class Work>
void step(Work work, const char* function = calling_function()) {
  if (!QOL_OS::interrupted()) guarded(work, function);
}

}  // namespace

KytSdkCfgTask& KytSdkCfgTask::instance() {
  static auto* const task = new KytSdkCfgTask;  // never destroyed: threads may use it at exit
  return *task;
}

int32_t KytSdkCfgTask::start_task() {
  constexpr int32_t kThreadGroup = 20190415;  // has no effect (thread_start.h)
  constexpr uint64_t kStack = 1 << 20;
  set_up_databases();
  const std::lock_guard guard(mutex_);
  if (state_ != kNotStarted) return 0;
  const auto first_wait = static_cast<int32_t>(kyt_sdk_random() % 5 + 1);
  next_pass_ = QOL_OS::get_uptime() + QOL_Time_Value(first_wait);
  report_.begin_cycle();
  uint32_t thread_id = 0;
  const int32_t result =
      KytSdkProcessUtility::activate_adapt_thread_stack(this, kThreadGroup, &thread_id, kStack);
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
    interrupted_ = true;
    changed_.notify_all();
    if (!changed_.wait_for(lock, kPatience, [this] { return state_ >= kEnded; })) {
      SDK_LOG(kLogError, "the cfg thread is busy and ends later");
      detach();  // since nobody may ever call this again, and join the thread
      return -1;
    }
    const bool is_detached = !thread();  // by an earlier call
    if (std::exchange(state_, kJoined) == kJoined || is_detached) return 0;
  }
  if (const int32_t result = join_thread(); result != 0) {
    SDK_LOG(kLogError, "pthread join error, ret: %d", result);
    return -1;
  }
  SDK_LOG(kLogInfo, "cfgtask stopped successfully");
  return 0;
}

void KytSdkCfgTask::set_file_update_flags() {
  if (file_updates_ == reloaded_updates_) {  // otherwise, the flag is set already
    SDK_LOG(kLogInfo, "begin to set file update flag");
    count(KytSdkStatId::kFileUpdateFlag, 1);
  }
  ++file_updates_;
}

bool KytSdkCfgTask::get_file_update_flag() const {
  return file_updates_ != reloaded_updates_ && QOL_OS::get_uptime().seconds() >= reload_from_;
}

void KytSdkCfgTask::clear_file_update_flags(uint64_t reloaded_updates) {
  SDK_LOG(kLogInfo, "begin to clear file update flag");
  count(KytSdkStatId::kFileUpdateFlag, 2);
  reloaded_updates_ = reloaded_updates;
}

bool KytSdkCfgTask::wait_for_next_pass() {
  constexpr std::chrono::milliseconds kLook(300);  // looks at the clock, which a test may move
  std::unique_lock lock(mutex_);
  while (state_ == kRunning && QOL_OS::get_uptime() < next_pass_) {
    changed_.wait_for(lock, kLook);
    lock.unlock();
    step([this] { look_for_lost_backend(); });
    lock.lock();
  }
  return state_ == kRunning;
}

// A backend that was replaced may have a new address, and after a power cut, the name server may be
// ready later than the game.
//
// All games lose a backend at the same moment, and would ask the name server at once. So each of
// them looks at its connections only every five seconds, at moments of its own.
void KytSdkCfgTask::look_for_lost_backend() {
  constexpr QOL_Time_Value kBetweenLookUps(5);
  const QOL_Time_Value now = QOL_OS::get_uptime();
  if (now - last_look_up_ < kBetweenLookUps) return;
  last_look_up_ = now;
  if (!KytSdkEventHandlerMgr::instance().is_some_handler_status_invalid(kDataProxy)) return;
  const auto& addresses = KytSdkProxyAddresses::instance();
  const bool had_address = addresses.is_current(kDataProxy);
  // Perhaps only the name for the other network leads somewhere.
  if (!had_address && !is_network_settled()) detect_network_and_environment_type(false);
  look_up_proxies();
  // The last pass could ask nobody for new files, so the next one is due now.
  if (!had_address && addresses.is_current(kDataProxy)) next_pass_ = last_look_up_;
}

void KytSdkCfgTask::look_up_proxies() {
  last_look_up_ = QOL_OS::get_uptime();
  KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
}

int32_t KytSdkCfgTask::svc() {
  constexpr QOL_Time_Value kBetweenPasses(30);
  const auto wait = std::chrono::ceil<std::chrono::seconds>(
      (next_pass_ - QOL_OS::get_uptime()).duration());  // a moment has passed since start_task()
  SDK_LOG(kLogInfo, "sdkcfgtask start run, thread id: %u, wait time: %u", thread_id(),
          static_cast<uint32_t>(wait.count()));
  const QOL_OS::InterruptibleScope scope(interrupted_);
  while (wait_for_next_pass()) {
    next_pass_ = QOL_OS::get_uptime() + kBetweenPasses;
    run_pass();
  }
  SDK_LOG(kLogInfo, "cfg task stop, thread id: %u", thread_id());
  const std::lock_guard guard(mutex_);
  state_ = kEnded;
  changed_.notify_all();
  return 0;
}

void KytSdkCfgTask::run_pass() {
  SDK_LOG(kLogDebug, "sdkcfgtask be wakened from a dead sleep");
  step([this] { report_version_if_due(); });
  if (!is_network_settled()) step([] { detect_network_and_environment_type(false); });
  step([this] { report_.report_stat_data(); });
  step([this] { look_up_proxies(); });
  count(KytSdkStatId::kVocabularyKind, KytSdkVocabularyChoice::is_use_enc_vocabulary() ? 2 : 1);
  // The proc loop may be reading the folder at this moment. So no newer file comes until it has
  // reloaded, and none at all if the game no longer calls proc: nobody would read that file.
  if (get_file_update_flag()) {
    SDK_LOG(kLogInfo, "cfg is on updating when thread wakeup, just wait...");
    return;
  }
  step([] { QOL_OS::FileReplacement::remove_leftovers(KytSdkFileUtility::kConfigFolder); });
  step([this] { databases_.check_and_build_config_from_db(&known_files_); });
  // Already now, since the backend may be slow.
  step([this] { known_files_.announce_changes([this] { announce_changed_files(); }); });
  step([this] { update_from_backend(); });
}

void KytSdkCfgTask::update_from_backend() {
  const auto response = std::make_unique<ConfigQueryRsp>();
  if (!check_if_need_update_cfg(known_files_, response.get())) {
    SDK_LOG(kLogInfo, "all cfg do not need to update");
    return;
  }
  // Files that belong together arrive one after the other. So the reload waits for the others after
  // the first one has come, but only for ten seconds: a large file may take minutes.
  constexpr int32_t kPatience = 10;
  do_update_cfg_file(*response, &known_files_, [this] {
    if (file_updates_ == reloaded_updates_)
      reload_from_ = QOL_OS::get_uptime().seconds() + kPatience;
    announce_changed_files();
  });
  reload_from_ = 0;
  SDK_LOG(kLogInfo, "succ update cfg file");
}

void KytSdkCfgTask::announce_changed_files() {
  KytSdkVocabularyChoice::choose_again_by_local_file();
  set_file_update_flags();
}

void KytSdkCfgTask::report_version_if_due() {
  const int64_t now = QOL_OS::gettimeofday().seconds();
  const int64_t interval = KytSdkFramework::get_report_version_interval();
  const bool is_due = now < last_version_report_ || now - last_version_report_ >= interval;
  if (!is_due && !KytSdkFrameworkHelper::is_version_report_owed()) return;
  last_version_report_ = now;
  KytSdkFrameworkHelper::send_version_report_v3(KytSdkFramework::get_game_id());
}

}  // namespace kyt_sdk_impl
