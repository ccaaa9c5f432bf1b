// KytSdkEventHandlerMgr holds the connections to the proxies: for each proxy as many as the
// configuration says. All frames of a player take the same connection, so they arrive in order.
//
// Frames wait for their connection in buffers that all connections share. A frame that finds no
// room there waits in the send pipe of its proxy. In both places, perishable frames
// (frame/perishable.h) leave a part of the room to all others.
//
// A frame that waits in the pipe holds up all frames behind it. So it waits there only as long as
// no connection to its proxy can send; otherwise it is lost. A perishable frame is also lost when
// other frames need its room. It is lost, too, if it still waits at the end of the game and would
// keep other frames from leaving in time.
//
// When a host has been silent for a second, frames for it wait. After half a minute of silence, the
// system ends the connections to it. The frames then go to another host, except those that are
// older than a minute. Connections avoid a silent host for a minute: it may hang, and still let
// them in. But a connection that has tried the others in vain for ten seconds tries all hosts in
// turn.
//
// The I/O thread adds connections, repairs them, and sends through them. Until it runs, the thread
// that starts the link does so.
#pragma once

#include <atomic>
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

  // Whether one of the connections to this proxy isn't connected.
  bool is_some_handler_status_invalid(uint32_t proxy_type) const;

  // How many bytes were still waiting for the data proxy after the I/O thread's last try to send.
  size_t bytes_waiting() const { return bytes_waiting_; }

  // ---- For the I/O thread

  // Begins to connect, at the start.
  void init_connect();

  // Connects closed connections again, and adds some if the configuration asks for more by now.
  // After a hot update that has changed where the backend is, all connect anew.
  void reconnect_if_need();

  // Gives a frame from the send pipe to the connection that its uin picks. Returns
  //
  //   0               if the connection has taken it,
  //   kNoConnection   if there is no connection to its proxy,
  //   kNoPoolBuffer   if it has to wait in the pipe,
  //   kSendQueueFull  if there was no room for it, and it is lost,
  //   kWriteFailed    if the connection has just broken: the frame is sent when it stands again.
  int32_t process_send_data(const LightFrameHead& frame, QOL_Time_Value now);

  // Sends the frames that the connections have taken. A closed connection with frames connects
  // again, and one that has tried for too long tries another host. Returns false if a connection
  // with frames is still closed, since its last try was just before, or if it holds them back: call
  // this again soon.
  bool write_all_data_to_peers();

  // Calls read_on() of all connections. Returns false if one has returned false.
  bool read_on();

  // How many bytes of the frames that the connections have taken have yet to reach the proxies'
  // hosts.
  size_t bytes_under_way() const;

  // Removes perishable frames from the connections, so that all others can leave before the end.
  void drop_perishable_frames();

  // Closes all connections and removes them.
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
  std::set<uint32_t> moving_;  // the proxies whose connections have yet to follow a hot update
  std::atomic<size_t> bytes_waiting_{0};

  // Only the I/O thread changes the table, and it holds the mutex then. So it needs no mutex to
  // read the table, but all other threads do.
  mutable std::mutex mutex_;
  std::map<uint32_t, std::vector<std::unique_ptr<Connection>>> connections_;
};

}  // namespace kyt_sdk_impl
