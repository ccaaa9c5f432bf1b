// The thread of CfgSvrSdk. In each pass it asks the slave which files have changed, and fetches
// them.
//
// It hands the list of changed files to the main thread. The thread writes the list and then sets
// config_updated_. It doesn't touch the list again until the main thread has copied it and has
// cleared the flag. So no list is read half written, and none is overwritten before it was read.
//
// To end the thread, the main thread sets interrupted_ and then calls wake_task(), which takes the
// mutex of the sleep. So the thread either sees the flag before it sleeps, or is woken. All other
// waits of the thread look at the flag by themselves.
#include <random>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/comm/server/config_client/config_server_client.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"

namespace {

constexpr int32_t kThreadGroup = 2012322;  // what group_id() returns; nothing here looks at it
constexpr uint64_t kStackSize = 8388608;
constexpr int32_t kPassSeconds = 30;

// After so many passes, or so many failures, the masters are asked for a slave again.
constexpr int kPassesPerChoice = 30;
constexpr int kFailuresPerChoice = 5;

bool is_transfer_failure(int32_t code) {
  return code == comm::kSendFailed || code == comm::kReceiveFailed;
}

}  // namespace

// What one pass leaves to the next.
struct CfgSvrSdk::Passes {
  ConfigLink link;
  bool must_reconnect = false;
  int since_choice = 0;
  int failures = 0;
};

int32_t CfgSvrSdk::start_task() {
  if (command_line().uses_cfgsvr)
    return start_thread(kThreadGroup, nullptr, /*detach_state (has no effect)=*/1, kStackSize);
  CFGSVR_INFO(" local start will not run sdk task");
  return 0;
}

void CfgSvrSdk::stop_task() {
  interrupt();
  wake_task();
  if (thread_id() != 0) join_thread();
}

void CfgSvrSdk::wake_task() {
  // Without the mutex, a thread that is about to sleep could miss the call.
  const std::lock_guard guard(sleep_mutex_);
  wakes_.notify_one();
}

std::optional<QOL_Time_Value> CfgSvrSdk::next_pass_time() const {
  const std::lock_guard guard(sleep_mutex_);
  return next_pass_time_ > QOL_OS::get_uptime() ? std::optional(next_pass_time_) : std::nullopt;
}

int32_t CfgSvrSdk::svc() {
  const QOL_OS::InterruptibleScope scope(interrupted_);
  CFGSVR_INFO(" task start run, thread id=%u", thread_id());
  Passes passes;
  const auto run_guarded = [&](void (CfgSvrSdk::*step)(Passes&)) {
    try {
      (this->*step)(passes);
    } catch (const std::exception& error) {
      CFGSVR_ERROR(" svc pass failed, %s, thread continue", error.what());
      passes.must_reconnect = true;  // a reply may be half read
      // The application was not told of the files that had already come. Once they are forgotten,
      // the next pass finds them changed and names them.
      const std::lock_guard guard(names_mutex_);
      known_files_.clear();
    }
  };
  run_guarded(&CfgSvrSdk::connect_at_start);

  // Servers that start together must not ask together, so each adds a random time to its first
  // sleep.
  auto delay = static_cast<int32_t>(1 + std::random_device()() % kPassSeconds);
  while (sleep_before_pass(kPassSeconds + std::exchange(delay, 0)))
    run_guarded(&CfgSvrSdk::run_pass);
  return 0;
}

void CfgSvrSdk::connect_at_start(Passes& passes) {
  const std::string slave = get_slave().text();
  if (const int32_t result = passes.link.init_plov_ex(get_slave())) {
    CFGSVR_ERROR(" svc init plov to slave cfgsvr %s error, ret=%d, will reconnect", slave.c_str(),
                 result);
    passes.must_reconnect = true;
  } else {
    CFGSVR_INFO(" svc init plov to slave cfgsvr %s succ", slave.c_str());
  }
}

// Returns false if the thread must end.
bool CfgSvrSdk::sleep_before_pass(int32_t seconds) {
  std::unique_lock guard(sleep_mutex_);
  next_pass_time_ = QOL_OS::get_uptime() + QOL_Time_Value(seconds);
  while (!interrupted_ && QOL_OS::get_uptime() < next_pass_time_)
    wakes_.wait_for(guard, (next_pass_time_ - QOL_OS::get_uptime()).duration());
  return !interrupted_;
}

void CfgSvrSdk::run_pass(Passes& passes) {
  CFGSVR_DEBUG(" version = %s, baseline = %s", Comm_Svrd_Config::get_version(),
               Comm_Svrd_Config::get_base_line());
  cfgsvr::remove_leftovers();
  // If no master answers, the pass goes on with the slave that it has, which may work again.
  if (++passes.since_choice >= kPassesPerChoice || passes.failures >= kFailuresPerChoice)
    choose_slave(passes);
  if (passes.must_reconnect && !reconnect(passes)) return;
  if (config_updated_) return;  // nobody has collected the last changes yet

  if (const int32_t result = update_config_file(passes.link)) {
    CFGSVR_ERROR(" svc get update list error, need reconnect, ret=%d", result);
    passes.must_reconnect = true;
    passes.failures += is_transfer_failure(result);
    return;
  }
  const auto done = [&](const char* step, int32_t result) {
    if (result == 0) return true;
    CFGSVR_ERROR(" svc %s error, need reconnect, ret=%d, slave cfgsvr %s", step, result,
                 passes.link.server().text().c_str());
    passes.must_reconnect = true;
    // The heartbeat has succeeded, so this is the first failure in a row.
    if (is_transfer_failure(result)) passes.failures = 1;
    return false;
  };
  if (done("update_svc_deploy_info", update_svc_deploy_info(passes.link)) &&
      done("update_svcid_config", update_svcid_config(passes.link)))
    passes.failures = 0;
}

void CfgSvrSdk::choose_slave(Passes& passes) {
  passes.since_choice = 0;
  const cfgsvr::ConfigServer old = get_slave();
  cfgsvr::ConfigServer chosen;
  if (finder_.get_slave_cfgsvr_info(instance_key(), &chosen) != 0) {
    ++passes.failures;
    return;
  }
  change(self_, [&](Self& self) { self.set_slave(chosen); });
  if (chosen == old) {
    passes.failures = 0;
  } else {
    CFGSVR_INFO(" svc slave cfgsvr changed, cfgsvrsdk will reconnect, old %s new %s",
                old.text().c_str(), chosen.text().c_str());
    passes.must_reconnect = true;
  }
}

bool CfgSvrSdk::reconnect(Passes& passes) {
  if (const int32_t result = passes.link.init_plov_ex(get_slave())) {
    CFGSVR_ERROR(" svc init plov to slave cfgsvr error, will continue reconnect, ret=%d", result);
    passes.failures += result == comm::kConnectFailed;
    return false;
  }
  CFGSVR_INFO(" svc reconnect to slave cfgsvr succ, %s", passes.link.server().text().c_str());
  passes.must_reconnect = false;
  passes.failures = 0;
  return true;
}

// Fails if the slave doesn't tell which files have changed, or if the connection is lost. If a
// download fails for another reason, the slave names the file again in the next pass, unless
// another try would end the same.
int32_t CfgSvrSdk::update_config_file(ConfigLink& link) {
  std::unique_lock guard(names_mutex_);
  const std::set<std::string> names = names_;
  std::map<std::string, cfgsvr::KnownFile> known_files = known_files_;
  guard.unlock();
  ConfigLink::NamedDigests files;
  for (const std::string& name : names)
    files.emplace_back(name, cfgsvr::digest_now(name, known_files[name]));

  ConfigLink::Names changed;
  int32_t result = link.get_config_update_list(get_self_svcid(), files, is_app_, &changed);
  if (result != 0) return result;
  for (const std::string& name : changed) {
    if (interrupted_) return 0;
    result = get_config_file(link, name);
    if (result != 0)
      QOL_LOG(QOL_LIB::kLogError, "[TAG:][%s] fail to update conf: %s", __func__, name.c_str());
    if (!link.is_connected()) break;
  }
  // The application opens the files of this list, so no name in it may lead out of cfg/.
  std::erase_if(changed, std::not_fn(cfgsvr::is_safe_name));
  guard.lock();
  update_list_ = std::move(changed);
  if (!update_list_.empty()) config_updated_ = true;
  return link.is_connected() ? 0 : result;
}

int32_t CfgSvrSdk::update_svc_deploy_info(ConfigLink& link) {
  if (const int32_t result = get_svc_id(link)) {
    CFGSVR_ERROR("%s failed when get svc id, ret=%d", __func__, result);
    return result;
  }
  if (const int32_t result = load_self_deploy_info(link)) {
    CFGSVR_ERROR("%s failed when get deploy info, ret=%d", __func__, result);
    return result;
  }
  if (const int32_t result = save_deployment()) {
    CFGSVR_ERROR("%s, file lock open error, %s, ret=%d, error:%s", __func__,
                 cfgsvr::kDeploymentFile, result, last_error());
    return comm::kDeploymentNotSaved;
  }
  CFGSVR_INFO("%s succ", __func__);
  return 0;
}
