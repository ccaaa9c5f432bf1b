#include "derivuz/kyt_sdk/link/connection/request_client.h"

#include <cerrno>

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/frame/received_frame.h"

namespace kyt_sdk_impl {

KytSdkLightPlov::KytSdkLightPlov() : buffer_(0x10000) {}

int32_t KytSdkLightPlov::set_svcinfo(const char* ip, uint16_t port, ServicesId target,
                                     ServicesId proxy) {
  target_ = target;
  proxy_ = proxy;
  return peer_.set(ip, port) == 0 ? 0 : kPeerAddressInvalid;
}

int32_t KytSdkLightPlov::connect_plov_server(QOL_Time_Value timeout) {
  if (socket_.get_handle() >= 0) return 0;
  const int result = QOL_Tcp_Connector().connect_timeout(&socket_, peer_, &timeout);
  if (result != 0) {
    SDK_LOG(kLogError, "connect to %s:%d fail, ret: %d, errno: %d|%s", peer_.ip_text().c_str(),
            peer_.port(), result, errno, QOL_OS::error_text(errno));
    return kConnectFailed;
  }
  SDK_LOG(kLogInfo, "connect to %s:%d succ", peer_.ip_text().c_str(), peer_.port());
  return 0;
}

QOL_Sockaddr_In KytSdkLightPlov::get_local_addr() const {
  QOL_Sockaddr_In local;
  socket_.getsockname(&local);
  return local;
}

int32_t KytSdkLightPlov::send_svc_package(FrameHeading heading, const AppData& record,
                                          QOL_Time_Value timeout) {
  int32_t result = connect_plov_server(timeout);
  if (result != 0) return result;

  heading.receiver = target_;
  heading.proxy = proxy_;
  result = KytSdkLightFrameHelper::pack_light_frame(buffer_, heading, record);
  if (result != 0) {
    SDK_LOG(kLogError, "fail to pack light frame, ret: %d", result);
    return result;
  }
  auto& head = *reinterpret_cast<LightFrameHead*>(buffer_.data());
  const uint32_t length = head.frame_len_;
  head.turn_to_network();
  if (socket_.send_n(buffer_.data(), length, &timeout) > 0) return 0;

  SDK_LOG(kLogError, "send bytes(%u) frame to svr(%u|%u) by proxy(%u|%u) fail, errno: %d|%s",
          length, target_.services_type_, target_.services_id_, proxy_.services_type_,
          proxy_.services_id_, errno, QOL_OS::error_text(errno));
  close_socket();
  return kRequestNotSent;
}

int32_t KytSdkLightPlov::receive_answer(uint32_t command, bool skip_other, QOL_Time_Value* timeout,
                                        const Comm_App_Frame** frame) {
  for (;;) {
    if (const int32_t result = receive_frame(timeout, frame); result != 0) {
      SDK_LOG_LIMITED(kLogError, "fail to recv a frame, ret: %d", result);
      return kNoReply;
    }
    if (*frame && (*frame)->frame_command_ == command) return 0;
    if (skip_other) continue;
    SDK_LOG(kLogError, "recv an error or unexpect frame, expect cmd: %u, recv cmd: %u", command,
            *frame ? (*frame)->frame_command_ : 0);
    return kUnexpectedReply;
  }
}

int32_t KytSdkLightPlov::receive_frame(QOL_Time_Value* timeout, const Comm_App_Frame** frame) {
  *frame = nullptr;
  uint32_t length = 0;
  int32_t result = try_to_recv_a_frame(timeout, &length);
  if (result != 0 || length == sizeof(LightFrameHead)) return result;
  result = preprocess_recv_frame({buffer_.data(), length}, &length);
  if (result != 0) return result;
  AccountRecord account;
  *frame = KytSdkLightFrameHelper::unpack_light_frame(
      *reinterpret_cast<LightFrameHead*>(buffer_.data()), &account);
  return *frame ? 0 : kReceivedFrameInvalid;
}

int32_t KytSdkLightPlov::try_to_recv_a_frame(QOL_Time_Value* timeout, uint32_t* length) {
  constexpr size_t kHead = sizeof(LightFrameHead);
  ssize_t received = socket_.recv_n(buffer_.data(), kHead, timeout);
  if (received == 0) return kRequestPeerClosed;
  if (received < 0) return kReplyHeadFailed;

  *length = ksb::load_big_endian<uint32_t>(buffer_.data());
  if (*length < kHead || *length > buffer_.size()) {
    SDK_LOG(kLogError, "recv light frame head len(%u) error", *length);
    return kReplyLengthInvalid;
  }
  if (*length == kHead) return 0;

  received = socket_.recv_n(buffer_.data() + kHead, *length - kHead, timeout);
  if (received > 0) return 0;
  if (received == 0) return kRequestPeerClosed;
  return errno == QOL_OS::kTimedOut ? kReplyCutShort : kReplyBodyFailed;
}

}  // namespace kyt_sdk_impl
