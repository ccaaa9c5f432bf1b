// Brak_MMAP_BusPipe: a server's side of the bus. The bus daemon, another process on the same host,
// owns the connections to other services. The frames that the daemon has received for the server
// wait in one pipe of a mapped file, and the frames that the daemon is to send wait in the other.
//
//   bus.getpara_from_brakcfg(config);
//   bus.init_by_cfg(Brak_MMAP_BusPipe::kMaxNodeLen, 1, BusStart::kKeepFrames);
//   while (bus.pop_front_recvpipe(frame) == 0) {
//     bus.big_frame_mgr().proc_recv_frame(*frame, &whole);
//     if (whole) bus.post_buf_to_msgqueue(reply_head, reply_data);
//   }
//
// Once a second the object looks whether the file has been replaced. Only one thread may use the
// object.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "commlib/comm/server/transport/big_frame_manager.h"
#include "commlib/qollib/memory/bus/bus_mmap_pipe.h"

struct brak_config;
class QOL_Property_Tree;

class Brak_MMAP_BusPipe : public QOL_BusPipe_TwoWay, public FrameSink {
 public:
  // The room for one frame. It is noted in the file, so both sides must give the same number. The
  // longest frame is one byte shorter: no pipe takes more than 65535 bytes.
  static constexpr size_t kMaxNodeLen = 65536;

  static Brak_MMAP_BusPipe& instance();
  static void set_instance(std::unique_ptr<Brak_MMAP_BusPipe> pipe);
  static void delete_instance() { set_instance(nullptr); }

  // Takes the lengths of the pipes and the own service from the configuration. Returns 0, or
  // kBadPipeConfig if one of them is invalid; then nothing changes.
  int32_t getpara_from_brakcfg(const brak_config& config);
  int32_t getpara_from_cfgfile(const QOL_Property_Tree& config);

  // Maps the file. It lies in the working folder or, if the configuration says so, in C:\Temp\ (see
  // drive_root.h). `mode` is only kept for owner_value(): 1 for a server, 2 for the bus daemon.
  // Returns 0 or -1.
  int32_t init_by_cfg(size_t max_frame_len, uint32_t mode, BusStart start);

  // Takes out the next frame. `frame` must have room for `max_frame_len` bytes. Returns 0, or -1 if
  // no frame waits.
  int32_t pop_front_recvpipe(Comm_App_Frame* frame);

  // Returns 0, kBadFrameLength, or kSendPipeFull if there is no room or no file.
  int32_t push_back_sendpipe(const Comm_App_Frame& frame, MessageExtras extras = {}) override;
  // Returns 0 or kSendPipeFull. It also returns 0 for a message that is longer than the whole pipe:
  // the daemon may take out the first frames while the others follow.
  int32_t check_room(const Comm_App_Frame& head, size_t length) override;
  // Pushes a frame without checking, dumping or counting it. Returns 0 or -1.
  int32_t push_back_sendpipe_raw(const Comm_App_Frame& frame);

  // Pushes one frame, with its route behind the data. Returns the result of push_back_sendpipe(),
  // or that of Comm_App_Frame's set_appdata() or fill_routeinfo() if they fail.
  int32_t pipe_sendbuf_to_service(const Comm_App_Frame& head, std::span<const uint8_t> data,
                                  FrameRouteInfo& route);

  // Pushes a message, in pieces if it is too long for one frame.
  int32_t post_buf_to_msgqueue(const Comm_App_Frame& head, std::span<const uint8_t> data,
                               MessageExtras extras = {}) {
    return big_frame_mgr_.post_buf_to_msgqueue(head, data, *this, extras);
  }
  Comm_Big_AppFrame_Mgr& big_frame_mgr() { return big_frame_mgr_; }

  // The file's name, such as BRAKPIPE.20039.7.MMAP, or its path in C:\Temp\.
  std::string get_pipe_file_name() const;
  static std::string_view get_posix_pipe_folder() { return QOL_OS::kShmFolder; }

  // These find the service in the name of a bus file. They return 0, -1 if the name is no bus
  // file's, or kMissingArgument for a null pointer. The first function overlooks zeros in front of
  // a number, and whatever stands behind the last number. The second one doesn't. It also takes
  // names such as BRAKPIPE_3.20039.7.MMAP, and sets `number` to 3, or to 0 for a name without this
  // number.
  static int32_t parse_pipe_file_name(const char* path, ServicesId* service);
  static int32_t parse_pipe_file_name_ex(const char* path, ServicesId* service, uint32_t* number);

 private:
  int32_t set_parameters(uint32_t recv_pipe_len, uint32_t send_pipe_len, uint32_t type,
                         uint32_t id);

  uint32_t recv_pipe_len_ = 0;
  uint32_t send_pipe_len_ = 0;
  ServicesId own_service_;
  bool single_thread_ = false;
  bool use_posix_pipe_ = false;
  Comm_Big_AppFrame_Mgr big_frame_mgr_;
  std::unique_ptr<Comm_App_Frame> routed_frame_;
};
