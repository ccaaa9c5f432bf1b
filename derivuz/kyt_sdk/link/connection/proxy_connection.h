// KytSdkTCPEventHandler is a TCP connection to a proxy.
//
//   connection.reconnect_to("10.1.2.3");
//   connection.process_send_data(frame, now);  // the frame may wait until the connection stands
//   connection.write_all_data_to_peer();
//
// The frames that arrive go into the receive pipe. The connection is read only while this pipe is
// ready (KytSdkBusMgr::is_recv_bus_ready()).
//
// After a failure, the connection can connect again. The frames that it has yet to send are sent
// then, also one of which only a part was sent. Frames that have waited for a minute by then are
// lost. As long as the connection stands, no frame is lost for its age.
//
// Only the I/O thread may call these functions, except is_valid() and is_status_normal(), which any
// thread may call.
#pragma once

#include <atomic>
#include <chrono>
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

  // Sets the function that is told of each frame that a connection loses, by the frame's command.
  // It is also called, without a command, when the peer or the system has ended a connection to the
  // data proxy on which frames had been sent: the host's system may have taken some that nobody has
  // read. All connections share the function, which is called on the thread that uses them.
  using LossListener = void (*)(std::optional<uint32_t> command);
  static void set_loss_listener(LossListener lost);

  uint32_t proxy_type() const { return proxy_type_; }
  bool is_valid() const { return status_ != kClosed; }  // connected or connecting
  bool is_status_normal() const { return status_ == kConnected; }

  // The address to which it connected last, or tried to; "0.0.0.0" before the first try.
  std::string remote_ip() const { return remote_.ip_text(); }

  // Begins to connect to the proxy's port at this address, or, if the text is empty, at the last
  // one. Does nothing if the connection isn't closed. Returns 0, or why it can't begin.
  int32_t reconnect_to(const std::string& ip);

  // A proxy that refuses connections is asked only ten times a second, and after ten seconds only
  // once a second, unless the game ends.
  static const QOL_Time_Value kPauseBetweenTries;

  // Whether the last try to connect was long enough ago.
  bool may_reconnect() const;

  // Whether it has waited for this host for so long that another one should be tried.
  bool is_connect_overdue() const;

  // For a connection that doesn't stand: whether it has tried to connect for ten seconds, in vain.
  // A try was also in vain if the connection ended within a second.
  bool has_tried_for_long() const;

  // Takes a frame into the queue, and may send some. Returns 0, kNoPoolBuffer if there is no room
  // for the frame, or kWriteFailed if the connection has just broken: the frame is then in the
  // queue.
  int32_t process_send_data(const LightFrameHead& frame, QOL_Time_Value now);

  // Logs and counts a frame that is lost, since there was no room for it. Returns kSendQueueFull.
  int32_t lose(const LightFrameHead& frame);

  bool has_frames() const { return !queue_.empty(); }
  size_t bytes_waiting() const { return queue_.bytes(); }

  // How many bytes the peer's host has yet to receive: those in the queue, and those that the
  // system has taken but not delivered.
  size_t bytes_under_way() const;

  // Whether there are frames to send, but none can be sent now.
  bool is_blocked() const;

  // Whether frames wait since the connection is closed, new or about to be closed, or since the
  // peer's host is silent. An event tells when the connection is closed, but none tells when the
  // frames can leave. So try again soon: connect if the connection is closed, and otherwise call
  // write_all_data_to_peer().
  bool waits_for_time() const {
    return has_frames() && status_ != kConnecting && pause_ != kNoPause;
  }

  // Returns the uptime since which frames wait because the system takes none for this peer, or
  // because the peer's host is silent, if that is so.
  std::optional<QOL_Time_Value> full_since() const;

  // Sends as many frames as the system takes. The reactor sends the rest later. Returns 0, or
  // kWriteFailed if the connection has broken: it is then closed.
  int32_t write_all_data_to_peer();

  // Goes on to read if it has stopped because the receive pipe wasn't ready. Returns false if the
  // pipe still isn't: call this again soon.
  bool read_on();

  int get_handle() override { return socket_.get_handle(); }
  int handle_input() override;
  int handle_output() override;
  int handle_close() override;

  void drop_perishable_frames();  // see SendQueue::drop_perishable()

  // Closes the connection for good. The frames in the queue are lost.
  void end();

 private:
  enum Status : uint8_t { kClosed, kConnecting, kConnected };

  // Why frames wait, though the system may have room for them.
  enum Pause : uint8_t { kNoPause, kNewConnection, kHungUp, kSilentHost };

  int32_t connect_server();
  void set_up_socket();
  int32_t process_connect_register();
  int32_t watch(uint32_t mask, bool wanted);
  int32_t read_data_from_tcp();
  int32_t process_received_frames();
  void push_received_frame(const LightFrameHead& head);
  void note_break(int error);
  Pause reason_to_pause();
  int32_t write_data_to_peer();
  bool waits_to_write() const { return event_mask() & WRITE_MASK; }
  void close_socket();

  const uint32_t proxy_type_;
  std::atomic<Status> status_{kClosed};
  QOL_Sockaddr_In remote_;
  bool has_remote_ = false;
  std::optional<QOL_Time_Value> first_try_;  // see has_tried_for_long(); an uptime
  QOL_Time_Value last_try_;                  // the uptime at which it last began to connect
  QOL_Time_Value full_since_;                // see full_since()

  // As the last try to send has found it, or kNewConnection if there was none on this connection.
  // If is_blocked() looked at the clock instead, a frame could be lost between the end of a pause
  // and the next try.
  Pause pause_ = kNewConnection;
  std::chrono::steady_clock::time_point trial_end_;  // when the connection is no longer new

  // The uptime at which the peer's host was last seen to confirm bytes, or to have confirmed all.
  QOL_Time_Value last_sign_;
  size_t unconfirmed_ = 0;  // bytes that it had not confirmed at the last look, or were sent later

  QOL_Tcp_Socket socket_;
  KytSdkBufItem received_;
  SendQueue queue_;
};

}  // namespace kyt_sdk_impl
