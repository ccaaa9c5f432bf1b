#include "derivuz/kyt_sdk/link/connection/request_client.h"

#include <cerrno>

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "derivuz/kyt_sdk/link/frame/received_frame.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kHead = sizeof(LightFrameHead);

}  // namespace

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
    const int error = errno;
    if (error == QOL_OS::kTimedOut) KytSdkProxyAddresses::instance().note_silence(peer_.ip_text());
    SDK_LOG(kLogError, "connect to %s:%d fail, ret: %d, errno: %d|%s", peer_.ip_text().c_str(),
            peer_.port(), result, error, QOL_OS::error_text(error));
    return kConnectFailed;
  }
  SDK_LOG(kLogInfo, "connect to %s:%d succ", peer_.ip_text().c_str(), peer_.port());
  return 0;
}

int32_t KytSdkLightPlov::connect_to_data_proxy(ServicesId target, QOL_Time_Value timeout) {
  int32_t result = kConnectFailed;
  for (int tries = 0; tries < 2 && result != 0 && !QOL_OS::interrupted(); ++tries) {
    const std::string ip =
        KytSdkProxyAddresses::instance().random_select_ip(kDataProxy, {peer_.ip_text()});
    if (ip.empty()) return kNoProxyAddress;
    set_svcinfo(ip.c_str(), get_proxy_port(kDataProxy), target, {kDataProxy, 0});
    result = connect_plov_server(timeout);
  }
  return result;
}

QOL_Sockaddr_In KytSdkLightPlov::get_local_addr() const {
  QOL_Sockaddr_In local;
  socket_.getsockname(&local);
  return local;
}

int32_t KytSdkLightPlov::send_svc_package(FrameHeading heading, const AppData& record,
                                          QOL_Time_Value timeout) {
  int32_t result = connect_plov_server(timeout);
  if (result != 0) {
    SDK_LOG(kLogError, "fail to connect server, ret: %d", result);
    return result;
  }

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
  SDK_LOG(kLogError,
          "fail to send package, cmd: %u, uin: %u, game_id: %u, recv: %u|%u, proxy: %u|%u, ret: %d",
          heading.command, heading.uin, heading.app_id, target_.services_type_,
          target_.services_id_, proxy_.services_type_, proxy_.services_id_, kRequestNotSent);
  return kRequestNotSent;
}

int32_t KytSdkLightPlov::receive_answer(uint32_t command, bool skip_other, QOL_Time_Value* timeout,
                                        Reply* reply) {
  for (;;) {
    if (const int32_t result = receive_frame(timeout, reply); result != 0) {
      SDK_LOG_LIMITED(kLogError, "fail to recv a frame, ret: %d", result);
      return kNoReply;
    }
    if (reply->frame && reply->frame->frame_command_ == command) return 0;
    if (skip_other) continue;
    SDK_LOG(kLogError, "recv an error or unexpect frame, expect cmd: %u, recv cmd: %u", command,
            reply->frame ? reply->frame->frame_command_ : 0);
    return kUnexpectedReply;
  }
}

int32_t KytSdkLightPlov::receive_frame(QOL_Time_Value* timeout, Reply* reply) {
  reply->frame = nullptr;
  uint32_t length = 0;
  int32_t result = receive_head(timeout, &length);
  if (result != 0) return result;
  if (length == kHead) {
    SDK_LOG_LIMITED(kLogInfo, "only need to recv light frame head, frame len: %u", length);
    return 0;
  }
  if (result = receive_rest(timeout, length); result != 0) return result;
  if (result = preprocess_recv_frame({buffer_.data(), length}, &length); result == 0) {
    reply->frame = KytSdkLightFrameHelper::unpack_light_frame(
        *reinterpret_cast<LightFrameHead*>(buffer_.data()), &reply->account);
    if (reply->frame) return 0;
    result = kReceivedFrameInvalid;
  }
  SDK_LOG(kLogError, "fail to unpack light frame");
  return result;
}

int32_t KytSdkLightPlov::receive_head(QOL_Time_Value* timeout, uint32_t* length) {
  const ssize_t received = socket_.recv_n(buffer_.data(), kHead, timeout);
  const int error = errno;
  if (received == 0) {
    SDK_LOG(kLogError, "link is disconnect, error: %d|%s", error, QOL_OS::error_text(error));
    return kRequestPeerClosed;
  }
  if (received < 0) {
    SDK_LOG_LIMITED(kLogError, "recv light frame head error or time out, ret: %zd, error: %d|%s",
                    received, error, QOL_OS::error_text(error));
    return kReplyHeadFailed;
  }
  *length = ksb::load_big_endian<uint32_t>(buffer_.data());
  if (*length >= kHead && *length <= buffer_.size()) return 0;
  SDK_LOG(kLogError, "recv light frame head len(%u) error, error: %d|%s", *length, error,
          QOL_OS::error_text(error));
  return kReplyLengthInvalid;
}

int32_t KytSdkLightPlov::receive_rest(QOL_Time_Value* timeout, uint32_t length) {
  const ssize_t received = socket_.recv_n(buffer_.data() + kHead, length - kHead, timeout);
  if (received > 0) return 0;
  const int error = errno;
  const char* const reason = QOL_OS::error_text(error);
  if (received == 0) {
    SDK_LOG(kLogInfo, "Link is disconnect, ret: %zd, error: %d|%s", received, error, reason);
    return kRequestPeerClosed;
  }
  if (error == QOL_OS::kTimedOut) {
    SDK_LOG(kLogError, "recv app frame data error or time out, ret: %zd, error: %d|%s", received,
            error, reason);
    return kReplyCutShort;
  }
  SDK_LOG(kLogError, "recv app frame error, ret: %zd, error: %d|%s", received, error, reason);
  return kReplyBodyFailed;
}

}  // namespace kyt_sdk_impl
