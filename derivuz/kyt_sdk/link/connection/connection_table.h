// KytSdkEventHandlerMgr: the connections to the proxies, as many to each as the configuration
// says. A player's frames all take the same one, so they arrive in order.
//
// Frames wait for their connection in buffers that all share, and those without room there in the
// proxy's send pipe. In both, clients' packets and whatever else is perishable (frame/perishable.h)
// leave a part of the room to the rest.
//
// A frame that waits in the pipe holds up all behind it. So it is lost as soon as another
// connection to the proxy could send, and a perishable one also when the rest needs its room.
//
// After half a minute of silence the system gives a host up, and what waits goes to another one,
// but for frames that are older than a minute.
//
// The I/O thread keeps it: it adds connections, repairs them and sends through them. Until
// that thread runs, whoever starts the link does. Other threads may only ask for its state.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "commlib/qollib/non_copyable.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/connection/buffer_pool.h"
#include "derivuz/kyt_sdk/link/connection/proxy_connection.h"

namespace kyt_sdk_impl {

class KytSdkEventHandlerMgr : public QOL_NON_Copyable {
 public:
  static KytSdkEventHandlerMgr& instance();

  KytSdkEventHandlerMgr();

  // ---- For any thread

  // Whether one of the connections to this proxy does not stand.
  bool is_some_handler_status_invalid(uint32_t proxy_type) const;

  // ---- For the I/O thread

  // At the start: as many connections to each proxy as the configuration says.
  void init_connect();

  // Adds what is missing and connects again what is closed; after a hot update, everything.
  void reconnect_if_need();

  // Hands a frame from the send pipe to the connection that its uin picks. 0, kNoConnection when
  // there is none to its proxy, kNoPoolBuffer when the frame has to wait in the pipe,
  // kSendQueueFull when it is lost, and kWriteFailed when the connection has just broken: then the
  // frame goes with the next one.
  int32_t process_send_data(const LightFrameHead& frame, QOL_Time_Value now);

  // Sends what was handed over, and connects again where frames wait for it, or where a connect
  // takes too long. False when frames wait for a connection that is to be left alone for a
  // moment: call it again soon.
  bool write_all_data_to_peers();

  // How much of what was handed over has yet to reach the proxies' hosts.
  size_t bytes_under_way() const;

  // Closes and forgets the connections.
  void remove_all();

 private:
  using Connection = KytSdkTCPEventHandler;

  void add_new_handler_if_need();
  int add_missing_connections(uint32_t proxy_type);
  Connection& add_handler(uint32_t proxy_type);
  Connection* get_handler_by_uin_hash(uint32_t proxy_type, uint32_t uin) const;
  std::vector<std::string> frozen_hosts() const;
  void reconnect(Connection& connection);
  void take_hot_update();

  template <class Visit>
  void for_each(Visit visit) const {
    for (const auto& [proxy_type, connections] : connections_) {
      for (const auto& connection : connections) visit(*connection);
    }
  }

  KytSdkBufMemPool pool_;
  std::set<uint32_t> moving_;  // proxies that have yet to follow a hot update

  // The I/O thread alone changes the table, and does so with the mutex; so only the others
  // need the mutex to read it.
  mutable std::mutex mutex_;
  std::map<uint32_t, std::vector<std::unique_ptr<Connection>>> connections_;
};

}  // namespace kyt_sdk_impl
