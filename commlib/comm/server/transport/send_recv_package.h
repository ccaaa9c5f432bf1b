// Plov_SendRecv_Package: a client that sends a request over TCP and waits for the reply.
//
//   Plov_SendRecv_Package client;
//   client.set_svcinfo("10.1.2.3", 9000, server, own_service, {}, 65536, 10485760);
//   int32_t result = client.send_svc_package(uin, kRequest, request, timeout);
//   if (result == 0) result = client.receive_svc_package(kReply, reply, false, timeout);
//
// Long requests and replies travel in pieces. A request connects when there is no connection, and
// a failure on the socket closes it. A time-out is for the whole call; without one only the
// connect has a limit, ten seconds. Results are 0 or those of result_code.h. One thread uses it;
// another can end its waits (interruption.h).
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/server/transport/big_frame_manager.h"
#include "commlib/qollib/net/tcp_socket.h"

// What does not depend on the transport: the services, the transaction ids and the frames.
class Morvish_SendRecv_Package : public QOL_NON_Copyable {
 public:
  // An own service with this id takes the one that the first reply is addressed to.
  static constexpr uint32_t kUnknownId = 0xFFFFFFFF;

  Morvish_SendRecv_Package() { set_services({}, {}, {}, 0, 0); }
  virtual ~Morvish_SendRecv_Package() = default;

  // `frame_size` limits a request and each frame that comes, `big_frame_size` a reply in pieces.
  void set_services(ServicesId receiver, ServicesId sender, ServicesId proxy, size_t frame_size,
                    size_t big_frame_size);

  Comm_App_Frame& get_send_frame() { return *send_frame_; }
  Comm_App_Frame& get_recv_frame() { return *recv_frame_; }
  uint32_t get_transid() const { return trans_id_; }  // of the last request: 2, 4, 6, ...
  uint32_t get_recv_transid() const { return recv_frame_->transaction_id_; }
  uint32_t get_recv_backfill_transid() const { return recv_frame_->backfill_trans_id_; }

  // Adds the frame that was received, a piece, to the reply in the making. 0 or kReceiveFailed.
  int32_t append_big_frame_piece(uint32_t piece_command);

 protected:
  uint32_t data_room() const { return frame_size_ - sizeof(Comm_App_Frame); }
  void address_request();
  bool accept_receiver();

  uint32_t frame_size_ = 0;
  std::unique_ptr<Comm_App_Frame> send_frame_;
  std::unique_ptr<Comm_App_Frame> recv_frame_;
  std::unique_ptr<Comm_App_Frame> big_frame_;  // made when the first piece comes
  size_t big_frame_len_ = 0;                   // its data so far

 private:
  ServicesId recv_svc_;
  ServicesId send_svc_;
  ServicesId proxy_svc_;
  size_t big_frame_room_ = 0;
  uint32_t trans_id_ = 0;
};

class Plov_SendRecv_Package : public Morvish_SendRecv_Package {
 public:
  using Timeout = std::optional<QOL_Time_Value>;

  ~Plov_SendRecv_Package() override { close_socket(); }

  // Also ends the connection to the peer before. kNoIpv4Address when `ip` is none.
  int32_t set_svcinfo(const char* ip, uint16_t port, ServicesId receiver, ServicesId sender,
                      ServicesId proxy, size_t frame_size, size_t big_frame_size);

  int32_t connect_server(Timeout timeout = {});
  void close_socket();
  bool is_connected() const { return socket_.get_handle() >= 0; }
  int get_local_addr(QOL_Sockaddr_In* address) const { return socket_.getsockname(address); }

  // A request that does not fit leaves the connection open: the encode's result, or kTooLong.
  int32_t send_svc_package(uint32_t uin, uint32_t command, const AppData& record,
                           Timeout timeout = {}, uint32_t process_handler = 0,
                           uint32_t backfill_trans_id = 0,
                           uint32_t option = Comm_App_Frame::DESC_V1_VERSION, uint32_t version = 0);
  int32_t send_buf(std::span<const uint8_t> data, uint32_t uin, uint32_t command,
                   Timeout timeout = {}, uint32_t process_handler = 0,
                   uint32_t backfill_trans_id = 0,
                   uint32_t option = Comm_App_Frame::DESC_V1_VERSION);
  // What the caller has put into get_send_frame().
  int32_t send_svc_package(Timeout timeout);
  // Bytes as they are, on the connection that there is.
  int32_t send_raw_buf(std::span<const uint8_t> bytes, Timeout timeout = {});

  // A frame with another command gives kUnexpectedCommand and closes, unless `skip_others`. A reply
  // without data leaves the record as it is; one that fails to decode leaves the connection open.
  template <class Record>
  int32_t receive_svc_package(uint32_t command, Record& record, bool skip_others,
                              Timeout timeout = {}) {
    const Comm_App_Frame* reply = nullptr;
    const int32_t result = receive_reply(command, skip_others, timeout, &reply);
    return result != 0 || reply->appdata().empty() ? result : reply->appdata_decode(record);
  }

  // One frame, be it a piece, into get_recv_frame().
  int32_t recv_frame(Timeout timeout = {});
  int32_t recv_frame_cmd(uint32_t* command, Timeout timeout = {});
  // `length` is the buffer's size, and then the data's. Another command (kUnexpectedCommand) and
  // data that do not fit (kReceiveFailed) leave the connection open.
  int32_t recv_frame_to_buf(uint32_t command, void* buffer, size_t* length, Timeout timeout = {});

 private:
  void begin_request(uint32_t uin, uint32_t command, uint32_t process_handler,
                     uint32_t backfill_trans_id, uint32_t option);
  int32_t receive_reply(uint32_t command, bool skip_others, Timeout timeout,
                        const Comm_App_Frame** reply);
  int32_t read_frame(QOL_Time_Value* timeout);
  int32_t close_on_failure(int32_t result);

  QOL_Sockaddr_In peer_addr_{"127.0.0.1", 8080};
  QOL_Tcp_Socket socket_;
  Comm_Big_AppFrame_Mgr big_frame_mgr_;
};
