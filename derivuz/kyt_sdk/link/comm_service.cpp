#include "derivuz/kyt_sdk/link/comm_service.h"

#include <mutex>

#include "commlib/qollib/select_reactor.h"
#include "derivuz/kyt_sdk/base/configuration.h"
#include "derivuz/kyt_sdk/base/log.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/reporter.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/link/bus_mgr.h"
#include "derivuz/kyt_sdk/link/connection_table.h"
#include "derivuz/kyt_sdk/link/environment.h"
#include "derivuz/kyt_sdk/link/io_task.h"
#include "derivuz/kyt_sdk/link/proxy_addresses.h"

namespace kyt_sdk_impl::KytSdkCommService {
namespace {

std::mutex mutex;
bool initialised = false;  // guarded by the mutex

void find_backend(int32_t* network_status) {
  uint32_t tries = KytSdkFramework::get_init_network_detect_max_cnt();
  while (tries > 0) {
    const int32_t result = KytSdkProxyAddresses::instance().update_proxy_ip_info(kDataProxy);
    *network_status = result == 0 ? 0 : kBackendUnreachable;
    if (result == 0) return;
    SDK_LOG(kLogError, "fail to detect environment and probe proxy, ret: %d, less detect cnt:%u",
            result, --tries);
  }
}

}  // namespace

int32_t init(uint32_t game_id, int32_t* network_status) {
  const std::lock_guard guard(mutex);
  if (initialised) {
    SDK_LOG(kLogError, "Only once initialization is allowed");
    return 0;
  }
  if (!QOL_Reactor::instance()) QOL_Reactor::instance(new QOL_Select_Reactor);
  KytSdkSelfSvcInfo::instance().set_game_id(game_id);
  find_backend(network_status);
  if (const int32_t result = KytSdkBusMgr::instance().init(); result != 0) {
    SDK_LOG(kLogError, "fail to init thread bus pipe, ret: %d", result);
    count(KytSdkStatId::kPipesNotMade);
    return result;
  }
  if (KytSdkEnvironmentControler::instance().is_busi_proxy_used())
    KytSdkProxyAddresses::instance().update_proxy_ip_info(kBusiProxy);
  KytSdkEventHandlerMgr::instance().reconnect_if_need();
  if (const int32_t result = KytSdkIOTask::instance().start_task(); result != 0) {
    SDK_LOG(kLogError, "fail to start I/O task, ret: %d", result);
    count(KytSdkStatId::kThreadsNotStarted, 1);
    KytSdkFramework::set_frame_init_thread_status(kThreadNotStarted);
    return result;
  }
  initialised = true;
  SDK_LOG(kLogInfo, "init succ, gogogo. The more you have, the more you want!");
  return 0;
}

void reload() { KytSdkBusMgr::instance().reload(); }

}  // namespace kyt_sdk_impl::KytSdkCommService
