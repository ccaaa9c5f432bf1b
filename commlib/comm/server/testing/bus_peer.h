// BusPeer: the other end of a server's bus file, where the bus daemon stands in production.
#pragma once

#include <string>
#include <vector>

#include "commlib/comm/server/testing/frames.h"
#include "commlib/qollib/memory/bus/bus_mmap_pipe.h"

class BusPeer : private FrameSink {
 public:
  // Takes the bus file that the server has made.
  int attach(const std::string& path) { return bus_.initialize(path, kFrameRoom); }

  int32_t send(const Comm_App_Frame& head, const std::string& data) {
    return manager_.post_buf_to_msgqueue(head, bytes_of(data), *this);
  }

  // The whole messages that the server has sent since the last call.
  std::vector<std::string> receive() {
    std::vector<std::string> messages;
    std::string frame(kFrameRoom, '\0');
    while (bus_.pop_front_bus(QOL_BusPipe_TwoWay::kSendPipe, frame.data()) == 0) {
      Comm_App_Frame* whole;
      if (manager_.proc_recv_frame(frame_in(frame), &whole) == 0 && whole)
        messages.push_back(make_frame(*whole, data_of(*whole)));
    }
    return messages;
  }

 private:
  static constexpr size_t kFrameRoom = 65536;

  int32_t push_back_sendpipe(const Comm_App_Frame& frame, MessageExtras) override {
    return bus_.push_back_bus(QOL_BusPipe_TwoWay::kReceivePipe, &frame);
  }

  QOL_Bus_MMAPPipe bus_;
  Comm_Big_AppFrame_Mgr manager_;
};
