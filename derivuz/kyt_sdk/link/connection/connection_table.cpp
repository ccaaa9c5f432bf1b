#include "derivuz/kyt_sdk/link/connection/connection_table.h"

#include <algorithm>
#include <string>
#include <utility>

#include "commlib/qollib/net/reactor.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"

namespace kyt_sdk_impl {
namespace {

constexpr QOL_Time_Value kLongestPause(1);  // of a host that is busy, but not frozen

std::vector<uint32_t> proxies_in_use() {
  if (KytSdkEnvironmentControler::instance().is_busi_proxy_used()) return {kDataProxy, kBusiProxy};
  return {kDataProxy};
}

int32_t connect_first_time(KytSdkTCPEventHandler& connection) {
  const uint32_t proxy_type = connection.proxy_type();
  const std::string ip = KytSdkProxyAddresses::instance().random_select_ip(proxy_type);
  if (ip.empty()) {
    count(KytSdkStatId::kNoAddressToConnect, proxy_type);
    SDK_LOG(kLogError, "fail to get connect ip for proxy %u", proxy_type);
    return kNoProxyAddress;
  }
  const uint16_t port = get_proxy_port(proxy_type);
  const int32_t result = connection.reconnect_to(ip);
  if (result == 0) {
    SDK_LOG(kLogInfo, "succ init connect to %s:%u", ip.c_str(), port);
  } else {
    SDK_LOG(kLogError, "fail to init connect to peer %u with addr %s:%u", proxy_type, ip.c_str(),
            port);
  }
  return result;
}

}  // namespace

KytSdkEventHandlerMgr& KytSdkEventHandlerMgr::instance() {
  static auto* const manager = new KytSdkEventHandlerMgr;  // never destroyed: the log may ask it
  return *manager;
}

// Both proxies are in the table from the start: later look-ups take no mutex, so they must not add
// a proxy.
KytSdkEventHandlerMgr::KytSdkEventHandlerMgr() {
  for (const uint32_t proxy_type : {kDataProxy, kBusiProxy}) connections_[proxy_type];
}

bool KytSdkEventHandlerMgr::is_some_handler_status_invalid(uint32_t proxy_type) const {
  {
    const std::lock_guard guard(mutex_);
    const auto found = connections_.find(proxy_type);
    if (found == connections_.end() ||
        std::ranges::all_of(found->second, [](const auto& c) { return c->is_status_normal(); })) {
      return false;
    }
  }
  count(KytSdkStatId::kLinkNotNormal, proxy_type);
  SDK_LOG_LIMITED(kLogInfo, "a handler is invalid for proxy %u", proxy_type);
  return true;
}

void KytSdkEventHandlerMgr::init_connect() {
  for (const uint32_t proxy_type : proxies_in_use()) add_missing_connections(proxy_type);
}

// Adds connections when the configuration asks for more than at the start, and counts them.
void KytSdkEventHandlerMgr::add_new_handler_if_need() {
  for (const uint32_t proxy_type : proxies_in_use()) {
    for (int added = add_missing_connections(proxy_type); added > 0; --added) {
      count(KytSdkStatId::kConnectionsAdded, proxy_type);
    }
  }
}

// Returns how many new connections have begun to connect.
int KytSdkEventHandlerMgr::add_missing_connections(uint32_t proxy_type) {
  const int expected = KytSdkFramework::get_connect_cnt(proxy_type);
  const int present = static_cast<int>(connections_[proxy_type].size());
  if (present >= expected) {
    SDK_LOG(kLogInfo, "expected cnt: %d, exist cnt: %d for proxy %u", expected, present,
            proxy_type);
  }
  int begun = 0;
  for (int i = present; i < expected; ++i) {
    // If the connect fails, the connection is in the table all the same, and connects later.
    if (connect_first_time(add_handler(proxy_type)) == 0) {
      ++begun;
    } else {
      count(KytSdkStatId::kConnectionsNotAdded, proxy_type);
      SDK_LOG(kLogError, "fail to init connect to proxy %u", proxy_type);
    }
  }
  return begun;
}

KytSdkTCPEventHandler& KytSdkEventHandlerMgr::add_handler(uint32_t proxy_type) {
  auto added = std::make_unique<Connection>(proxy_type, QOL_Reactor::instance(), pool_);
  Connection& connection = *added;
  auto& connections = connections_[proxy_type];
  {
    const std::lock_guard guard(mutex_);
    connections.push_back(std::move(added));
  }
  SDK_LOG(kLogInfo, "succ add %shandler(%d) for proxy %u", connections.size() == 1 ? "new " : "",
          connection.get_handle(), proxy_type);
  return connection;
}

KytSdkTCPEventHandler* KytSdkEventHandlerMgr::get_handler_by_uin_hash(uint32_t proxy_type,
                                                                      uint32_t uin) const {
  const auto found = connections_.find(proxy_type);
  if (found == connections_.end() || found->second.empty()) return nullptr;
  return found->second[uin % found->second.size()].get();
}

int32_t KytSdkEventHandlerMgr::process_send_data(const LightFrameHead& frame, QOL_Time_Value now) {
  const uint32_t proxy_type = frame.target_service_.services_type_;
  Connection* const connection = get_handler_by_uin_hash(proxy_type, frame.uin_);
  if (!connection) {
    count(KytSdkStatId::kNoLinkForProxy);
    SDK_LOG_LIMITED(kLogError, "have not valid connection for proxy %u", proxy_type);
    return kNoConnection;
  }
  const int32_t result = connection->process_send_data(frame, now);
  if (result != kNoPoolBuffer) return result;

  // If this frame waits in the pipe, all frames behind it wait, too. That does no harm while no
  // connection to the proxy can send.
  const bool nothing_can_leave = std::ranges::all_of(
      connections_.at(proxy_type), [](const auto& each) { return each->is_blocked(); });
  if (nothing_can_leave && !KytSdkBusMgr::instance().is_in_the_way(frame)) return result;
  return connection->lose(frame);
}

bool KytSdkEventHandlerMgr::write_all_data_to_peers() {
  bool all_under_way = true;
  size_t bytes_waiting = 0;
  for_each([&](Connection& connection) {
    if (connection.is_connect_overdue()) {
      KytSdkProxyAddresses::instance().note_silence(connection.remote_ip());
      connection.handle_close();
      reconnect(connection);
    }
    if (!connection.has_frames()) return;
    if (!connection.is_valid() && connection.may_reconnect()) reconnect(connection);
    connection.write_all_data_to_peer();
    if (connection.waits_for_time()) all_under_way = false;
    if (connection.proxy_type() == kDataProxy) bytes_waiting += connection.bytes_waiting();
  });
  bytes_waiting_ = bytes_waiting;
  return all_under_way;
}

bool KytSdkEventHandlerMgr::read_on() {
  bool all_are_read = true;
  for_each([&](Connection& connection) { all_are_read &= connection.read_on(); });
  return all_are_read;
}

size_t KytSdkEventHandlerMgr::bytes_under_way() const {
  size_t sum = 0;
  for_each([&](const Connection& connection) { sum += connection.bytes_under_way(); });
  return sum;
}

void KytSdkEventHandlerMgr::drop_perishable_frames() {
  for_each([](Connection& connection) { connection.drop_perishable_frames(); });
}

void KytSdkEventHandlerMgr::remove_all() {
  // The connections are closed without the mutex: they log then, and the log may ask for their
  // state, which takes the mutex.
  for_each([](Connection& connection) { connection.end(); });
  const std::lock_guard guard(mutex_);
  for (auto& [proxy_type, connections] : connections_) connections.clear();
}

void KytSdkEventHandlerMgr::reconnect_if_need() {
  SDK_LOG(kLogDebug, "try to check and reconnect svr");
  take_hot_update();
  for_each([this](Connection& connection) {
    if (!connection.is_valid()) reconnect(connection);
  });
  add_new_handler_if_need();
}

// Returns the hosts that have taken nothing for a while, though frames wait for them. Such a host
// may still let a connection in, and its players would be unheard until the system gives it up. A
// host that is only busy takes something now and then on one of its connections: so the latest time
// counts.
std::vector<std::string> KytSdkEventHandlerMgr::frozen_hosts() const {
  std::map<std::string, QOL_Time_Value> full_since;
  for_each([&](const Connection& connection) {
    if (const auto since = connection.full_since()) {
      QOL_Time_Value& latest = full_since[connection.remote_ip()];
      latest = std::max(latest, *since);
    }
  });
  const QOL_Time_Value now = QOL_OS::get_uptime();
  std::vector<std::string> frozen;
  for (const auto& [ip, since] : full_since) {
    if (now - since >= kLongestPause) frozen.push_back(ip);
  }
  return frozen;
}

// If no address is known, this tries the last one again.
void KytSdkEventHandlerMgr::reconnect(Connection& connection) {
  const uint32_t proxy_type = connection.proxy_type();
  // The last host of this list is the last to be left out. So if all others are frozen, the
  // connection tries its own last host again, which may soon be back.
  std::vector<std::string> avoid = frozen_hosts();
  avoid.push_back(connection.remote_ip());
  const std::string ip = KytSdkProxyAddresses::instance().random_select_ip(
      proxy_type, avoid, connection.has_tried_for_long());
  if (ip.empty()) {
    count(KytSdkStatId::kNoAddressToConnect);  // by proxy only for a connection's first try
    SDK_LOG_LIMITED(kLogError, "fail to get new connect ip for proxy %u", proxy_type);
  } else {
    SDK_LOG_LIMITED(kLogError, "need reconnect for proxy %u with %s", proxy_type, ip.c_str());
  }
  connection.reconnect_to(ip);
}

// After a hot update, closes the connections to a proxy as soon as the addresses of its new name
// are known. The configuration thread looks them up, since that could block this thread for
// seconds.
void KytSdkEventHandlerMgr::take_hot_update() {
  if (KytSdkFramework::get_need_reconnect_by_hot_update()) {
    moving_ = {kDataProxy, kBusiProxy};
    // This is reset before the names are read. Otherwise an update in between could be missed.
    KytSdkFramework::set_need_reconnect_by_hot_update(false);
  }
  std::erase_if(moving_, [this](uint32_t proxy_type) {
    const auto& connections = connections_[proxy_type];
    if (!connections.empty() && !KytSdkProxyAddresses::instance().is_current(proxy_type))
      return false;
    for (const auto& connection : connections) connection->handle_close();
    return true;
  });
}

}  // namespace kyt_sdk_impl
