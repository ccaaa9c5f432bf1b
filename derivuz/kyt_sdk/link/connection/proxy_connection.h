// KytSdkTCPEventHandler: one TCP connection to a proxy.
//
//   connection.reconnect_to("10.1.2.3");
//   connection.process_send_data(frame, now);  // it may wait until the connection stands
//   connection.write_all_data_to_peer();
//
// What arrives is cut into frames, and those go into the receive pipe. When the connection
// fails, for whatever reason, it can connect again, and the frames that wait go along, also one
// that was cut. What has waited for a minute by then is lost; as long as the connection stands, no
// frame is too old. All this belongs to the I/O thread; only the two questions after its state are
// for everybody.
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>

#include "commlib/qollib/net/event_handler.h"
#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/time/time_value.h"
#include "derivuz/kyt_sdk/link/connection/buffer_pool.h"
#include "derivuz/kyt_sdk/link/connection/send_queue.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"

namespace kyt_sdk_impl {

class KytSdkTCPEventHandler : public QOL_Event_Handler {
 public:
  KytSdkTCPEventHandler(uint32_t proxy_type, QOL_Reactor* reactor, KytSdkBufMemPool& pool);
  ~KytSdkTCPEventHandler() override;

  // It is told the command of each frame that is lost, on the I/O thread. One for all connections.
  static void set_loss_listener(void (*lost)(uint32_t command));

  uint32_t proxy_type() const { return proxy_type_; }
  bool is_valid() const { return status_ != kClosed; }  // connected, or on the way
  bool is_status_normal() const { return status_ == kConnected; }

  // The address of the last try, "0.0.0.0" before the first.
  std::string remote_ip() const { return remote_.ip_text(); }

  // Begins to connect to the proxy's port there. An empty text takes the address of the last
  // time. Does nothing unless the connection is closed.
  int32_t reconnect_to(const std::string& ip);

  // False for a moment after each try: a proxy that refuses is not to be flooded.
  static const QOL_Time_Value kPauseBetweenTries;
  bool may_reconnect() const;

  // Whether it has tried for so long that another address may be faster.
  bool is_connect_overdue() const;

  // Queues a frame, and may send some. 0, kNoPoolBuffer when there is no room for it, or
  // kWriteFailed after a failure that closed the connection: then it waits for the next one.
  int32_t process_send_data(const LightFrameHead& frame, QOL_Time_Value now);

  // Reports a frame that is lost, since there was no room for it. kSendQueueFull.
  int32_t lose(const LightFrameHead& frame);

  bool has_frames() const { return !queue_.empty(); }

  // What the peer's host has yet to receive: of the queue, and of what the system has taken.
  size_t bytes_under_way() const;

  // Whether it has frames, but the peer takes none at the moment.
  bool is_blocked() const;

  // Since when (uptime) the system has taken no frames for the peer, if it takes none.
  std::optional<QOL_Time_Value> full_since() const;

  // Sends as much as the system takes; the reactor does the rest. 0, or kWriteFailed after
  // a failure that closed the connection.
  int32_t write_all_data_to_peer();

  int get_handle() override { return socket_.get_handle(); }
  int handle_input() override;
  int handle_output() override;
  int handle_close() override;

  // Closes for good: what waits is lost.
  void end();

 private:
  enum Status : uint8_t { kClosed, kConnecting, kConnected };

  int32_t connect_server();
  void set_up_socket();
  int32_t process_connect_register();
  int32_t watch(uint32_t mask, bool wanted);
  int32_t read_data_from_tcp();
  int32_t process_received_frames();
  void push_received_frame(const LightFrameHead& head);
  int32_t write_data_to_peer();
  bool waits_to_write() const { return event_mask() & WRITE_MASK; }
  void close_socket();

  const uint32_t proxy_type_;
  std::atomic<Status> status_{kClosed};
  QOL_Sockaddr_In remote_;
  bool has_remote_ = false;
  QOL_Time_Value last_try_;    // uptime
  QOL_Time_Value full_since_;  // the same
  QOL_Tcp_Socket socket_;
  KytSdkBufItem received_;
  SendQueue queue_;
};

}  // namespace kyt_sdk_impl
