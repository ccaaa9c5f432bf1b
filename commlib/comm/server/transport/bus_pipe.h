// Brak_MMAP_BusPipe: a server's side of the bus. The bus daemon owns the connections; frames that
// it has received wait in one pipe of a mapped file, and those that it is to send in the other.
//
//   bus.getpara_from_brakcfg(config);
//   bus.init_by_cfg(Brak_MMAP_BusPipe::kMaxNodeLen, 1, BusStart::kKeepFrames);
//   while (bus.pop_front_recvpipe(frame) == 0) {
//     bus.big_frame_mgr().proc_recv_frame(*frame, &whole);
//     if (whole) bus.post_buf_to_msgqueue(reply_head, reply_data);
//   }
//
// Once a second it looks whether the file has been replaced. One thread uses it.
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
  // What both sides write into the file. The longest frame is one byte shorter.
  static constexpr size_t kMaxNodeLen = 65536;

  static Brak_MMAP_BusPipe& instance();
  static void set_instance(std::unique_ptr<Brak_MMAP_BusPipe> pipe);
  static void delete_instance() { set_instance(nullptr); }

  // The lengths of the pipes and the own service. 0, or kBadPipeConfig and nothing changes.
  int32_t getpara_from_brakcfg(const brak_config& config);
  int32_t getpara_from_cfgfile(const QOL_Property_Tree& config);

  // Maps the file, in the working folder or in C:\Temp\. `mode` is only kept: 1 for a server, 2
  // for the bus daemon. 0 or -1.
  int32_t init_by_cfg(size_t max_frame_len, uint32_t mode, BusStart start);

  // `frame` has room for `max_frame_len` bytes. -1 when none waits.
  int32_t pop_front_recvpipe(Comm_App_Frame* frame);

  // 0, kBadFrameLength, or kSendPipeFull when there is no room or no file.
  int32_t push_back_sendpipe(const Comm_App_Frame& frame, MessageExtras extras = {}) override;
  // 0 or kSendPipeFull. A message that is longer than the whole pipe is tried all the same: the
  // daemon may take its first frames while the others follow.
  int32_t check_room(const Comm_App_Frame& head, size_t length) override;
  // Pushes without a check, a dump or a count. 0 or -1.
  int32_t push_back_sendpipe_raw(const Comm_App_Frame& frame);

  // One frame, with its route behind the data. Also gives the results of Comm_App_Frame's
  // set_appdata and fill_routeinfo.
  int32_t pipe_sendbuf_to_service(const Comm_App_Frame& head, std::span<const uint8_t> data,
                                  FrameRouteInfo& route);

  // A message of any length.
  int32_t post_buf_to_msgqueue(const Comm_App_Frame& head, std::span<const uint8_t> data,
                               MessageExtras extras = {}) {
    return big_frame_mgr_.post_buf_to_msgqueue(head, data, *this, extras);
  }
  Comm_Big_AppFrame_Mgr& big_frame_mgr() { return big_frame_mgr_; }

  // Such as BRAKPIPE.20039.7.MMAP.
  std::string get_pipe_file_name() const;
  static std::string_view get_posix_pipe_folder() { return QOL_OS::kShmFolder; }

  // The service of a bus file: 0, -1 for another name, kMissingArgument for a null. The second also
  // takes BRAKPIPE_3.20039.7.MMAP (otherwise the number is 0), and no other spelling of either.
  static int32_t parse_pipe_file_name(const char* path, ServicesId* service);
  static int32_t parse_pipe_file_name_ex(const char* path, ServicesId* service, uint32_t* number);

 private:
  int32_t set_parameters(uint32_t recv_pipe_len, uint32_t send_pipe_len, uint32_t type,
                         uint32_t id);

  uint32_t recv_pipe_len_ = 0;
  uint32_t send_pipe_len_ = 0;
  ServicesId own_service_;
  bool check_pthread_ = false;
  bool use_posix_pipe_ = false;
  Comm_Big_AppFrame_Mgr big_frame_mgr_;
  std::unique_ptr<Comm_App_Frame> routed_frame_;
};
