// KytSdkLightPlov: one question to the backend and its answer, on a connection of their own.
//
//   KytSdkLightPlov client;
//   client.set_svcinfo("10.1.2.3", 9000, {5545, 0}, {kDataProxy, 0});
//   int32_t result = client.send_svc_package({.command = kQuestion}, query, QOL_Time_Value(3));
//   if (result == 0) result = client.receive_svc_package(kAnswer, reply, QOL_Time_Value(3));
//
// Every call blocks its thread, for at most the time-out. A client belongs to one thread.
// After a failure it is not connected, and the next question connects it again.
#pragma once

#include <cstdint>
#include <vector>

#include "commlib/qollib/net/tcp_socket.h"
#include "commlib/qollib/non_copyable.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/link/frame/frame_packing.h"

namespace kyt_sdk_impl {

class KytSdkLightPlov : public QOL_NON_Copyable {
 public:
  KytSdkLightPlov();
  ~KytSdkLightPlov() { close_socket(); }

  // Where the proxy is, and the service that answers behind it. 0, or kPeerAddressInvalid
  // for anything but an IPv4 address.
  int32_t set_svcinfo(const char* ip, uint16_t port, ServicesId target, ServicesId proxy);

  // Returns 0, also if it is connected already, or kConnectFailed.
  int32_t connect_plov_server(QOL_Time_Value timeout = QOL_Time_Value(3));

  // Connects to a host of the data proxy, or, if that fails, to another one. `target` is the
  // service that answers behind the proxy. Each try has the whole time-out. Returns 0,
  // kConnectFailed, or kNoProxyAddress if no address is known.
  int32_t connect_to_data_proxy(ServicesId target, QOL_Time_Value timeout);

  void close_socket() { socket_.close(); }

  const QOL_Sockaddr_In& peer() const { return peer_; }

  // The address that this host has towards the proxy.
  QOL_Sockaddr_In get_local_addr() const;

  // The client itself fills in where the question goes. 0, kConnectFailed, kRequestNotSent
  // or a result of pack_light_frame.
  int32_t send_svc_package(FrameHeading heading, const AppData& record, QOL_Time_Value timeout);

  // Waits for the answer with this command; an empty one leaves the record as it is. Any
  // other frame is passed over when `skip_other` says so, else it is kUnexpectedReply.
  // kNoReply when nothing useful comes, or the result of reading the record.
  // `account` gets the player whom the answer names, or an empty one.
  template <class Record>
  int32_t receive_svc_package(uint32_t command, Record& record, QOL_Time_Value timeout,
                              bool skip_other = false, AccountRecord* account = nullptr) {
    Reply reply;
    int32_t result = receive_answer(command, skip_other, &timeout, &reply);
    if (result == 0 && !reply.frame->appdata().empty()) {
      result = reply.frame->appdata_decode(record);
      if (result != 0) SDK_LOG(kLogError, "fail to decode app frame data, ret: %d", result);
    }
    if (result == 0 && account) *account = reply.account;
    if (result != 0) close_socket();
    return result;
  }

 private:
  struct Reply {
    const Comm_App_Frame* frame;  // in the buffer; null for a light head alone, as proxies may send
    AccountRecord account;
  };

  int32_t receive_answer(uint32_t command, bool skip_other, QOL_Time_Value* timeout, Reply* reply);
  int32_t receive_frame(QOL_Time_Value* timeout, Reply* reply);

  // These two read a light frame of `length` bytes into the buffer.
  int32_t receive_head(QOL_Time_Value* timeout, uint32_t* length);
  int32_t receive_rest(QOL_Time_Value* timeout, uint32_t length);

  QOL_Sockaddr_In peer_;
  ServicesId target_;
  ServicesId proxy_;
  QOL_Tcp_Socket socket_;
  std::vector<uint8_t> buffer_;
};

}  // namespace kyt_sdk_impl
