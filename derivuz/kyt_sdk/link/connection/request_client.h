// KytSdkLightPlov asks the backend a question and reads the answer, on a connection of its own.
//
//   KytSdkLightPlov client;
//   client.set_svcinfo("10.1.2.3", 9000, {5545, 0}, {kDataProxy, 0});
//   int32_t result = client.send_svc_package({.command = kQuestion}, query, QOL_Time_Value(3));
//   if (result == 0) result = client.receive_svc_package(kAnswer, reply, QOL_Time_Value(3));
//
// Calls block their thread. Each step, which is to connect, to send or to receive, takes at most
// the time-out; send_svc_package() connects first if it has to. A client belongs to one thread.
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

  // Sets where the proxy is, and which service answers behind it. Returns 0, or kPeerAddressInvalid
  // if `ip` isn't an IPv4 address.
  int32_t set_svcinfo(const char* ip, uint16_t port, ServicesId target, ServicesId proxy);

  // Returns 0, also if it is connected already, or kConnectFailed.
  int32_t connect_plov_server(QOL_Time_Value timeout = QOL_Time_Value(3));

  // Connects to a host of the data proxy. If that fails, tries once more, at another host if there
  // is one. `target` is the service that answers behind the proxy. Each try has the whole time-out.
  // Returns 0, kConnectFailed, or kNoProxyAddress if no address is known.
  int32_t connect_to_data_proxy(ServicesId target, QOL_Time_Value timeout);

  void close_socket() { socket_.close(); }

  const QOL_Sockaddr_In& peer() const { return peer_; }

  // Returns this machine's address on the connection to the proxy.
  QOL_Sockaddr_In get_local_addr() const;

  // Sends a question. The client itself fills in the receiver and the proxy. Returns 0,
  // kConnectFailed, kRequestNotSent, or a result of pack_light_frame().
  int32_t send_svc_package(FrameHeading heading, const AppData& record, QOL_Time_Value timeout);

  // Waits for the answer with this command, and reads it into `record`. If the answer has no data,
  // the record is unchanged. `account` gets the player whom the answer names, or an empty account.
  // If `skip_other` is true, frames with other commands are ignored.
  //
  // Returns 0, kUnexpectedReply if another frame comes, kNoReply if no valid frame comes, or the
  // result of reading the record. After a failure the connection is closed, so that a late answer
  // can't be taken for the answer to the next question.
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
    const Comm_App_Frame* frame;  // in the buffer; null if the proxy has sent only a light head
    AccountRecord account;
  };

  int32_t receive_answer(uint32_t command, bool skip_other, QOL_Time_Value* timeout, Reply* reply);
  int32_t receive_frame(QOL_Time_Value* timeout, Reply* reply);

  // These two read a light frame into the buffer: first its head, which tells the length, then the
  // rest.
  int32_t receive_head(QOL_Time_Value* timeout, uint32_t* length);
  int32_t receive_rest(QOL_Time_Value* timeout, uint32_t length);

  QOL_Sockaddr_In peer_;
  ServicesId target_;
  ServicesId proxy_;
  QOL_Tcp_Socket socket_;
  std::vector<uint8_t> buffer_;
};

}  // namespace kyt_sdk_impl
