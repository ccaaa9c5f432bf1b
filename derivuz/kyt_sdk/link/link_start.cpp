/*
 * Brings the link up in steps that build on each other, and can undo them again. init() runs
 * start() under guarded(), so that an exception becomes the result -1. First come the libraries
 * and the singletons, then the reactor, the search for the backend, the pipes and the connections,
 * and last the two threads. The steps share their state through the singletons, not through
 * arguments. take_back() takes the reactor as the sign that there is something to undo.
 */
#include "derivuz/kyt_sdk/link/link_start.h"

#include <curl/curl.h>
#include <openssl/crypto.h>

#include <memory>

#include "commlib/qollib/net/select_reactor.h"
#include "commlib/qollib/os/net/socket.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/link/io_thread.h"
#include "derivuz/kyt_sdk/link/network_detection.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"

namespace kyt_sdk_impl::KytSdkCommService {
namespace {

// The statistics get one of these numbers, so that they tell which of the two threads didn't
// start.
constexpr uint32_t kIoThread = 1;
constexpr uint32_t kCfgThread = 2;

// The unique_ptr owns the reactor until it is known to be open. One that isn't open is destroyed
// here and never handed to QOL_Reactor::instance().
int32_t init_reactor() {
  constexpr size_t kExpectedConnections = 64;
  auto reactor = std::make_unique<QOL_Select_Reactor>(kExpectedConnections);
  if (!reactor->is_open()) return kReactorRefused;
  QOL_Reactor::instance(reactor.release());
  SDK_LOG(kLogInfo, "QOL_Reactor and QOL_Select_Reactor initialized.");
  return 0;
}

// Stops at the first success. If the setting is 3 and the second try succeeds, left goes 3, 2, and
// the status goes from kBackendUnreachable to 0. With a setting of 0, nothing is tried and the
// status keeps its earlier value.
void detect_network() {
  for (uint32_t left = KytSdkFramework::get_init_network_detect_max_cnt(); left > 0; --left) {
    const int32_t result = detect_network_and_environment_type(true);
    // The I/O thread goes by this status later: it checks the connections every 60 seconds if it
    // is 0, and every second otherwise.
    KytSdkFramework::set_frame_init_network_status(result == 0 ? 0 : kBackendUnreachable);
    if (result == 0) break;
    SDK_LOG(kLogError, "fail to detect environment and probe proxy, ret: %d, less detect cnt:%u",
            result, left - 1);
    // One try can take seconds, so an interrupted start doesn't begin another.
    if (QOL_OS::interrupted()) break;
  }
  const auto& controler = KytSdkEnvironmentControler::instance();
  SDK_LOG(kLogInfo, "detect local network type: %u, environment type: %u", controler.network_type(),
          controler.environment_type());
}

void report_thread_not_started(uint32_t thread) {
  count(KytSdkStatId::kThreadsNotStarted, thread);
  KytSdkFramework::set_frame_init_thread_status(kThreadNotStarted);
}

// These objects are made at their first use. This makes them before anything else, since
// take_back() must need no memory: if it failed halfway, the connections would outlive their
// reactor.
void make_the_parts() {
  KytSdkIOTask::instance();
  KytSdkBusMgr::instance();
  KytSdkEventHandlerMgr::instance();
}

// Returns at the first failure that counts and undoes nothing itself, since that is the work of
// take_back(). A backend that can't be reached is not such a failure.
int32_t start(uint32_t game_id, const std::function<int32_t()>& start_cfg_task) {
  // The game may end the process during the start. Without this option, OpenSSL would clean up
  // then, while it is in use.
  OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
  curl_global_init(CURL_GLOBAL_ALL);
  QOL_OS::socket_init(/*major_version=*/2, /*minor_version=*/2);
  make_the_parts();
  int32_t result = init_reactor();
  if (result != 0) return result;
  KytSdkSelfSvcInfo::instance().set_game_id(game_id);
  detect_network();

  // The I/O thread drains the pipes from its first round on, so they have to be ready before it
  // starts.
  if (result = KytSdkBusMgr::instance().init(); result != 0) {
    SDK_LOG(kLogError, "fail to init thread bus pipe, ret: %d", result);
    count(KytSdkStatId::kPipesNotMade);
    return result;
  }

  // The detection has looked up only the data proxy, so the addresses of this one are still to be
  // found.
  if (KytSdkEnvironmentControler::instance().is_busi_proxy_used()) {
    KytSdkProxyAddresses::instance().update_proxy_ip_info(kBusiProxy);
  }
  KytSdkEventHandlerMgr::instance().init_connect();

  if (result = KytSdkIOTask::instance().start_task(); result != 0) {
    SDK_LOG(kLogError, "fail to start I/O task, ret: %d", result);
    report_thread_not_started(kIoThread);
    return result;
  }
  // If this fails, the I/O thread is already running. It goes on until finish() is called, which
  // take_back() does.
  if (result = start_cfg_task(); result != 0) {
    SDK_LOG(kLogError, "fail to start cfg task, ret: %d", result);
    report_thread_not_started(kCfgThread);
  }
  return result;
}

}  // namespace

int32_t init(uint32_t game_id, const std::function<int32_t()>& start_cfg_task) {
  const int32_t result = guarded([&] { return start(game_id, start_cfg_task); }, -1);
  if (result == 0) SDK_LOG(kLogInfo, "init succ, gogogo. The more you have, the more you want!");
  return result;
}

// All descriptors are closed, so that a child that the game forks later shares none with this
// process.
void take_back() {
  if (!QOL_Reactor::instance()) return;
  // The order matters. finish() joins the thread, which uses both the connections and the reactor.
  // The waker goes next, since it calls the reactor. The connections are removed while their
  // reactor still exists, and the reactor is deleted last.
  KytSdkIOTask::instance().finish();
  KytSdkBusMgr::instance().set_send_waker(nullptr);
  KytSdkEventHandlerMgr::instance().remove_all();
  QOL_Reactor::delete_instance();
}

void reload() { KytSdkBusMgr::instance().reload(); }

}  // namespace kyt_sdk_impl::KytSdkCommService
