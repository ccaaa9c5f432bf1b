#include "derivuz/kyt_sdk/link/connection/proxy_connection.h"

#include <array>
#include <cerrno>
#include <chrono>

#include "commlib/qollib/net/reactor.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/net/socket_transfer.h"
#include "commlib/qollib/os/net/tcp_options.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "derivuz/kyt_sdk/link/frame/received_frame.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"

namespace kyt_sdk_impl {
namespace {

// After this time the system ends the connection to a host that is silent, or that takes nothing.
const QOL_Time_Value kLongestSilence(30);

// When a closed connection connects again, frames that have waited for so long are lost. This is
// longer than kLongestSilence: what waits for a silent host can still go to another one.
const QOL_Time_Value kLongestWait(60);

const QOL_Time_Value kLongestConnect(3);
const QOL_Time_Value kLongSearch(10);
const QOL_Time_Value kPauseAfterLongSearch(1);

// A load balancer lets connections in even if nothing serves behind it, and hangs up a moment
// later. So a new connection gets no frames in this time. It is real time, also in a test that has
// a clock of its own: the test would have to move that clock for each connection.
constexpr std::chrono::milliseconds kTrial(100);

// A connection that has ended earlier was made in vain.
const QOL_Time_Value kShortestUse(1);

// The system takes all that is sent to a silent host, and throws it away after kLongestSilence. So
// when the host has confirmed nothing for kPatience, the frames wait here.
const QOL_Time_Value kPatience(1);

// The time between two looks at what the host has confirmed, and whether the peer has hung up.
const QOL_Time_Value kTimeBetweenLooks(0, 100'000);

std::atomic<KytSdkTCPEventHandler::LossListener> loss_listener{nullptr};

void report_lost_frame(const LightFrameHead& head) {
  const Comm_App_Frame& frame = head.app_frame();
  SDK_LOG_LIMITED(kLogError,
                  "send frame fail, frame len: %u(%u), command: %u, uin: %u, send [%u|%u] proxy "
                  "[%u|%u] recv [%u|%u]",
                  head.frame_len_, frame.frame_len_, frame.frame_command_, frame.frame_uin_,
                  frame.send_service_.services_type_, frame.send_service_.services_id_,
                  frame.proxy_service_.services_type_, frame.proxy_service_.services_id_,
                  frame.recv_service_.services_type_, frame.recv_service_.services_id_);
  auto& reporter = KytSdkReporter::instance();
  const uint32_t game_id = frame.process_handler_;
  reporter.inc_stat(KytSdkStatId::kFramesLost, game_id, frame.frame_command_, 1);
  reporter.inc_stat(KytSdkStatId::kFramesLostByTarget, game_id, head.target_service_.services_type_,
                    1);
  if (const auto tell = loss_listener.load()) tell(frame.frame_command_);
}

}  // namespace

const QOL_Time_Value KytSdkTCPEventHandler::kPauseBetweenTries(0, 100'000);

KytSdkTCPEventHandler::KytSdkTCPEventHandler(uint32_t proxy_type, QOL_Reactor* reactor,
                                             KytSdkBufMemPool& pool)
    : QOL_Event_Handler(reactor), proxy_type_(proxy_type), queue_(pool) {}

KytSdkTCPEventHandler::~KytSdkTCPEventHandler() { end(); }

void KytSdkTCPEventHandler::set_loss_listener(LossListener lost) { loss_listener = lost; }

// ---- Connecting

int32_t KytSdkTCPEventHandler::reconnect_to(const std::string& ip) {
  if (is_valid()) return 0;
  if (!ip.empty()) {
    const int result = remote_.set(ip.c_str(), get_proxy_port(proxy_type_));
    if (result != 0) {
      count(KytSdkStatId::kRemoteAddressInvalid, static_cast<uint32_t>(-result));
      SDK_LOG_LIMITED(kLogError, "fail to add remote address, ret: %d", result);
      return kPeerAddressInvalid;
    }
    has_remote_ = true;
  }
  return connect_server();
}

bool KytSdkTCPEventHandler::may_reconnect() const {
  const bool rarely = has_tried_for_long() && KytSdkFramework::if_init_succ();
  return QOL_OS::get_uptime() - last_try_ >= (rarely ? kPauseAfterLongSearch : kPauseBetweenTries);
}

bool KytSdkTCPEventHandler::is_connect_overdue() const {
  return status_ == kConnecting && QOL_OS::get_uptime() - last_try_ >= kLongestConnect;
}

bool KytSdkTCPEventHandler::has_tried_for_long() const {
  return first_try_ && QOL_OS::get_uptime() - *first_try_ >= kLongSearch;
}

int32_t KytSdkTCPEventHandler::connect_server() {
  last_try_ = QOL_OS::get_uptime();
  if (!first_try_) first_try_ = last_try_;
  queue_.drop_older_than(last_try_ - kLongestWait, report_lost_frame);
  if (!has_remote_) {
    SDK_LOG_LIMITED(kLogError, "never get any IP when try connect server, end it");
    return kNoRemoteAddress;
  }
  const bool opened = socket_.open(AF_INET, 0, true) == 0;
  if (opened) set_up_socket();
  if (opened && QOL_Tcp_Connector().connect(&socket_, remote_, true) == 0) {
    SDK_LOG_LIMITED(kLogError, "My God! NonBlock Socket Connect Success, ret: %d", 0);
    count(KytSdkStatId::kConnectedAtOnce, proxy_type_);  // the reactor will report it as well
  } else if (!opened || errno != QOL_OS::kInProgress) {
    SDK_LOG_LIMITED(kLogError, "socket fail to connect to %s:%d, error: %d",
                    remote_.ip_text().c_str(), remote_.port(), errno);
    return kBackendUnreachable;
  }
  const int result =
      guarded([this] { return reactor()->register_handler(this, CONNECT_MASK); }, -1);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "reactor fail to register handler, ret: %d", result);
    socket_.close();
    SDK_LOG_LIMITED(kLogError, "fail to init tcp handler, ret: %d", kReactorRefused);
    return kReactorRefused;
  }
  status_ = kConnecting;
  SDK_LOG(kLogDebug, "send connect request success with handler(%d)", get_handle());
  return 0;
}

void KytSdkTCPEventHandler::set_up_socket() {
  const int buffer_size = 0x50000;
  socket_.setsockopt(SOL_SOCKET, SO_RCVBUF, &buffer_size, sizeof(buffer_size));
  socket_.setsockopt(SOL_SOCKET, SO_SNDBUF, &buffer_size, sizeof(buffer_size));
  QOL_OS::send_small_data_at_once(get_handle());
  QOL_OS::break_after_silence(get_handle(), kLongestSilence);
}

int32_t KytSdkTCPEventHandler::process_connect_register() {
  if (const int32_t result = watch(READ_MASK, true); result != 0) return result;
  SDK_LOG_LIMITED(kLogInfo, "connect to %s:%d success with handler(%d)", remote_.ip_text().c_str(),
                  remote_.port(), get_handle());
  status_ = kConnected;
  trial_end_ = std::chrono::steady_clock::now() + kTrial;
  if (proxy_type_ == kDataProxy) KytSdkFramework::set_frame_init_network_status(0);
  return 0;
}

// Has the reactor watch the socket for this event, or no longer. If that fails, the connection must
// be closed, since it could no longer receive or send.
int32_t KytSdkTCPEventHandler::watch(uint32_t mask, bool wanted) {
  const int result =
      wanted ? reactor()->schedule_wakeup(this, mask) : reactor()->cancel_wakeup(this, mask);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "%s(%d) == -1 errno=%d|%s. ",
                  wanted ? "schedule wakeup return " : "cancel_wakeup return", result, errno,
                  QOL_OS::error_text(errno));
  return kReactorRefused;
}

// ---- Receiving

int KytSdkTCPEventHandler::handle_input() {
  if (is_status_normal() && !KytSdkBusMgr::instance().is_recv_bus_ready())
    return watch(READ_MASK, false) == 0 ? 0 : -1;
  if (const int32_t result = read_data_from_tcp(); result != 0) {
    SDK_LOG_LIMITED(kLogError, "fail to recv data, ret: %d", result);
    return -1;
  }
  // The reactor calls this for a failed connect, too, and the peer may have written something
  // before it reset the connection.
  if (!is_status_normal()) return -1;
  // If this throws, the connection is closed: a frame that is half converted can't be read again.
  return guarded([this] { return process_received_frames(); }, -1) == 0 ? 0 : -1;
}

bool KytSdkTCPEventHandler::read_on() {
  if (!is_status_normal() || event_mask() & READ_MASK) return true;
  // All connections go on together. If there were room for a single read, the first of them would
  // take it each time, and nothing would come on the others.
  constexpr size_t kReads = 8;
  if (!KytSdkBusMgr::instance().is_recv_bus_ready(kReads)) return false;
  if (watch(READ_MASK, true) != 0) handle_close();
  return true;
}

int32_t KytSdkTCPEventHandler::read_data_from_tcp() {
  const ssize_t received = socket_.recv(received_.room(), received_.room_size());
  if (received > 0) {
    received_.write_position_ += static_cast<size_t>(received);
    return 0;
  }
  if (received == 0) {
    SDK_LOG_LIMITED(kLogError, "handler(%d) closed by peer, peer ip: %s, port: %d", get_handle(),
                    remote_.ip_text().c_str(), remote_.port());
    count(KytSdkStatId::kLinksClosedByPeer, proxy_type_);
    note_break(0);
    return kPeerClosed;
  }
  const int error = errno;
  if (error == QOL_OS::kSocketWouldBlock) return 0;
  note_break(error);
  SDK_LOG_LIMITED(kLogError, "handler(%d) recv error, recvret: %zd, error: %d", get_handle(),
                  received, error);
  return kReceiveError;
}

int32_t KytSdkTCPEventHandler::process_received_frames() {
  for (;;) {
    uint32_t length = 0;
    uint8_t* const unread = received_.data_ + received_.read_position_;
    const int32_t result = preprocess_recv_frame({unread, received_.unread_size()}, &length);
    if (result != 0) {
      SDK_LOG_LIMITED(kLogError, "fail to preprocess recv frame, ret: %d", result);
      return result;
    }
    if (length == 0) break;
    push_received_frame(*reinterpret_cast<const LightFrameHead*>(unread));
    received_.read_position_ += length;
  }
  received_.move_to_start();
  return 0;
}

void KytSdkTCPEventHandler::push_received_frame(const LightFrameHead& head) {
  const uint32_t command = head.app_frame().frame_command_;
  count(KytSdkStatId::kFramesReceived, command);
  if (head.frame_len_ > kLongestFrame) {
    SDK_LOG_LIMITED(kLogError, "recv frame is too long, drop command: %u, frame len: %u, most: %zu",
                    command, head.frame_len_, size_t{kLongestFrame});
    return;
  }
  const int32_t result = KytSdkBusMgr::instance().push_recv_bus(&head);
  if (result == 0) return;
  count(KytSdkStatId::kReceivePipeFull, command);
  SDK_LOG_LIMITED(kLogError, "fail to push recv frame, maybe recv bus is full, ret: %d", result);
}

// ---- Sending

int32_t KytSdkTCPEventHandler::process_send_data(const LightFrameHead& frame, QOL_Time_Value now) {
  const size_t buffers = queue_.buffers();
  if (!queue_.append(frame, now)) return kNoPoolBuffer;
  if (!is_valid()) {
    SDK_LOG_LIMITED(kLogError, "handler(%d) is no-active status when send data", get_handle());
  }
  // A full buffer is sent at once, so that the peer can read it while the next one fills.
  const bool begins_buffer = buffers > 0 && queue_.buffers() > buffers;
  if (begins_buffer && is_status_normal() && !waits_to_write()) return write_all_data_to_peer();
  return 0;
}

int32_t KytSdkTCPEventHandler::lose(const LightFrameHead& frame) {
  SDK_LOG_LIMITED(kLogError,
                  "fail to push buf to send dequeue, still try to send remaining data, ret: %d",
                  kSendQueueFull);
  report_lost_frame(frame);
  return kSendQueueFull;
}

size_t KytSdkTCPEventHandler::bytes_under_way() const {
  return queue_.bytes() +
         (is_status_normal() ? QOL_OS::bytes_not_received(socket_.get_handle()) : 0);
}

bool KytSdkTCPEventHandler::is_blocked() const {
  return has_frames() && (waits_to_write() || pause_ != kNoPause);
}

std::optional<QOL_Time_Value> KytSdkTCPEventHandler::full_since() const {
  if (waits_to_write()) return full_since_;
  return has_frames() && pause_ == kSilentHost ? std::optional(last_sign_) : std::nullopt;
}

int KytSdkTCPEventHandler::handle_output() {
  if (status_ == kConnecting && process_connect_register() != 0) return -1;
  const int32_t result = write_data_to_peer();
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "fail to write all data to peer, ret: %d", result);
  return -1;
}

int32_t KytSdkTCPEventHandler::write_all_data_to_peer() {
  if (!is_status_normal() || waits_to_write()) return 0;
  const int32_t result = write_data_to_peer();
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "fail to send data to peer, ret: %d, begin to close handler(%d)",
                  result, get_handle());
  handle_close();
  return kWriteFailed;
}

KytSdkTCPEventHandler::Pause KytSdkTCPEventHandler::reason_to_pause() {
  if (pause_ == kNewConnection && std::chrono::steady_clock::now() < trial_end_)
    return kNewConnection;
  const QOL_Time_Value now = QOL_OS::get_uptime();
  const bool looks = now - last_sign_ >= kTimeBetweenLooks;
  // The process may have stood still, and the peer hung up meanwhile. The system would still take
  // frames, and throw them away. So they wait until the connection is read to its end and closed.
  if (looks && QOL_OS::has_hung_up(get_handle())) return kHungUp;
  // When the game ends, the system goes on sending what it has taken, even after the process has
  // ended.
  if (!KytSdkFramework::if_init_succ()) return kNoPause;
  if (looks) {
    const size_t unconfirmed = QOL_OS::bytes_not_received(get_handle());
    if (unconfirmed == 0 || unconfirmed < unconfirmed_) last_sign_ = now;
    unconfirmed_ = unconfirmed;
  }
  if (now - last_sign_ < kPatience) return kNoPause;
  SDK_LOG_LIMITED(kLogError, "%s has confirmed nothing for a second, so what is sent to it waits",
                  remote_ip().c_str());
  return kSilentHost;
}

int32_t KytSdkTCPEventHandler::write_data_to_peer() {
  pause_ = reason_to_pause();
  while (!queue_.empty() && pause_ == kNoPause) {
    std::array<iovec, 16> parts;
    const int count_of_parts = queue_.next_bytes(parts);
    const ssize_t sent = QOL_OS::sendv(get_handle(), parts.data(), count_of_parts);
    const int error = errno;
    if (sent < 0 && error == QOL_OS::kSocketWouldBlock) {
      SDK_LOG_LIMITED(kLogInfo, "socket send data block, errno=%d|%s", error,
                      QOL_OS::error_text(error));
      full_since_ = QOL_OS::get_uptime();
      break;
    }
    if (sent < 0) {
      note_break(error);
      SDK_LOG_LIMITED(kLogError, "socket send data error, ret: %zd, errno=%d|%s", sent, error,
                      QOL_OS::error_text(error));
      count(KytSdkStatId::kSocketSendFailed, proxy_type_);
      return kSendError;
    }
    queue_.remove_sent(static_cast<size_t>(sent));
    unconfirmed_ += static_cast<size_t>(sent);
  }
  // During a pause, the socket may be writable, and the reactor would tell so again and again.
  const bool is_full = has_frames() && pause_ == kNoPause;
  return is_full == waits_to_write() ? 0 : watch(WRITE_MASK, is_full);
}

// ---- Closing

// `error` is why the connection ends, or why it couldn't be made. 0 means that the peer has closed
// it.
void KytSdkTCPEventHandler::note_break(int error) {
  if (error == QOL_OS::kTimedOut || error == EHOSTUNREACH)
    KytSdkProxyAddresses::instance().note_silence(remote_ip());
  if (pause_ == kNewConnection || proxy_type_ != kDataProxy) return;  // nothing was sent on it
  if (const auto tell = loss_listener.load()) tell(std::nullopt);
}

int KytSdkTCPEventHandler::handle_close() {
  close_socket();
  queue_.return_to_frame_start();
  return 0;
}

void KytSdkTCPEventHandler::end() {
  KytSdkTCPEventHandler::handle_close();
  queue_.drop_older_than(QOL_Time_Value(INT32_MAX), report_lost_frame);
}

void KytSdkTCPEventHandler::drop_perishable_frames() { queue_.drop_perishable(report_lost_frame); }

void KytSdkTCPEventHandler::close_socket() {
  if (get_handle() >= 0) {
    SDK_LOG_LIMITED(kLogInfo, "close socket: %d", get_handle());
    reactor()->remove_handler(this, false);
    socket_.close();
  }
  if (is_status_normal() && QOL_OS::get_uptime() - last_try_ >= kShortestUse) first_try_.reset();
  status_ = kClosed;
  pause_ = kNewConnection;
  received_.clear();
}

}  // namespace kyt_sdk_impl
