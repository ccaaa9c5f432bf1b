// Plov_SendRecv_Package: a client that sends a request over TCP and waits for the reply.
//
//   Plov_SendRecv_Package client;
//   client.set_svcinfo("10.1.2.3", 9000, server, own_service, {}, 65536, 10485760);
//   int32_t result = client.send_svc_package(uin, kRequest, request, timeout);
//   if (result == 0) result = client.receive_svc_package(kReply, reply, false, timeout);
//
// Long requests and replies travel in pieces (frame_pieces.h). A request connects if there is no
// connection, and a failure of the socket closes the connection. A time-out holds for the whole
// call. Without a time-out only connecting is limited, to ten seconds.
//
// Results are 0, a code of result_code.h, or the result of packing or unpacking the record. Only
// one thread may use a client. Another thread can end its waits (interruption.h).
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/server/transport/big_frame_manager.h"
#include "commlib/qollib/net/tcp_socket.h"

// The part of the client that knows no socket: the services, the transaction ids and the frames.
class Morvish_SendRecv_Package : public QOL_NON_Copyable {
 public:
  // Stands for an own id that is not known yet. The client takes the id to which the first reply
  // after set_services() is addressed.
  static constexpr uint32_t kUnknownId = 0xFFFFFFFF;

  Morvish_SendRecv_Package() { set_services({}, {}, {}, 0, 0); }
  virtual ~Morvish_SendRecv_Package() = default;

  // `frame_size` is the longest request, and the longest frame that may come. `big_frame_size` is
  // the longest reply that may come in pieces.
  void set_services(ServicesId receiver, ServicesId sender, ServicesId proxy, size_t frame_size,
                    size_t big_frame_size);

  Comm_App_Frame& get_send_frame() { return *send_frame_; }
  Comm_App_Frame& get_recv_frame() { return *recv_frame_; }
  uint32_t get_transid() const { return trans_id_; }  // of the last request: 2, 4, 6, ...
  uint32_t get_recv_transid() const { return recv_frame_->transaction_id_; }
  uint32_t get_recv_backfill_transid() const { return recv_frame_->backfill_trans_id_; }

  // Adds the piece that lies in get_recv_frame() to the reply that is being joined. `piece_command`
  // is the command of this piece: after kLastPieceCommand, the reply is whole. Returns 0 or
  // kReceiveFailed.
  int32_t append_big_frame_piece(uint32_t piece_command);

 protected:
  uint32_t data_room() const { return frame_size_ - sizeof(Comm_App_Frame); }
  void address_request();
  bool accept_receiver();

  uint32_t frame_size_ = 0;
  std::unique_ptr<Comm_App_Frame> send_frame_;
  std::unique_ptr<Comm_App_Frame> recv_frame_;
  std::unique_ptr<Comm_App_Frame> big_frame_;  // the joined reply; null until a first piece comes
  size_t big_frame_len_ = 0;                   // the length of its data so far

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

  // Sets the server, and closes the connection to an earlier one. Returns 0, or kNoIpv4Address if
  // `ip` is no IPv4 address.
  int32_t set_svcinfo(const char* ip, uint16_t port, ServicesId receiver, ServicesId sender,
                      ServicesId proxy, size_t frame_size, size_t big_frame_size);

  int32_t connect_server(Timeout timeout = {});
  void close_socket();
  bool is_connected() const { return socket_.get_handle() >= 0; }
  int get_local_addr(QOL_Sockaddr_In* address) const { return socket_.getsockname(address); }

  // These two functions send a request. If it is longer than `frame_size`, they return kTooLong or
  // the record's pack result, and the connection stays open.
  int32_t send_svc_package(uint32_t uin, uint32_t command, const AppData& record,
                           Timeout timeout = {}, uint32_t process_handler = 0,
                           uint32_t backfill_trans_id = 0,
                           uint32_t option = Comm_App_Frame::DESC_V1_VERSION, uint32_t version = 0);
  int32_t send_buf(std::span<const uint8_t> data, uint32_t uin, uint32_t command,
                   Timeout timeout = {}, uint32_t process_handler = 0,
                   uint32_t backfill_trans_id = 0,
                   uint32_t option = Comm_App_Frame::DESC_V1_VERSION);
  // Sends the frame that the caller has written into get_send_frame(), with the services of this
  // client and the next transaction id.
  int32_t send_svc_package(Timeout timeout);
  // Sends the bytes as they are. This function doesn't connect.
  int32_t send_raw_buf(std::span<const uint8_t> bytes, Timeout timeout = {});

  // Waits for a reply with this command. If another command comes, the function passes over that
  // reply if `skip_others` is set. Otherwise it closes the connection and returns
  // kUnexpectedCommand. A reply without data leaves the record as it is. If a reply can't be
  // unpacked, the connection stays open.
  template <class Record>
  int32_t receive_svc_package(uint32_t command, Record& record, bool skip_others,
                              Timeout timeout = {}) {
    const Comm_App_Frame* reply = nullptr;
    const int32_t result = receive_reply(command, skip_others, timeout, &reply);
    return result != 0 || reply->appdata().empty() ? result : reply->appdata_decode(record);
  }

  // Reads one frame into get_recv_frame(). Pieces are not joined.
  int32_t recv_frame(Timeout timeout = {});
  int32_t recv_frame_cmd(uint32_t* command, Timeout timeout = {});
  // Reads one frame and copies its data into the buffer. `length` is the size of the buffer, and
  // then that of the data. The connection stays open after another command (kUnexpectedCommand) and
  // after data that don't fit (kReceiveFailed).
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
