// KytSdkServerMsgHandler takes the backend's frames out of the receive pipe, one at a time, and
// passes each to its plugin.
//
//   while (handler.proc_received_server_msg() != kNoFrameLeft) {}
//
// Only the proc pass uses it.
#pragma once

#include <cstdint>
#include <memory>

#include "commlib/qollib/non_copyable.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {

class KytSdkServerMsgHandler : public QOL_NON_Copyable {
 public:
  static KytSdkServerMsgHandler& instance();

  // Returns 0 after a frame, even if no plugin took it. Returns kFetchFailed after a frame that
  // can't be unpacked, which is lost, and kNoFrameLeft if the pipe is empty.
  int32_t proc_received_server_msg();

 private:
  int32_t fetch_a_frame(ServerMsgFrame* message);

  static constexpr uint32_t kBufferSize = 65536;
  const std::unique_ptr<uint8_t[]> buffer_ = std::make_unique<uint8_t[]>(kBufferSize);
  AccountRecord account_{};
};

// Passes a frame to its plugin, unless the operator has switched off the backend's messages.
// Returns 0, kBadArgument for a broken frame, kNoPluginForFrame or kPluginServerMsgFailed. A frame
// that no plugin takes is lost.
int32_t proc_recv_frame(ServerMsgFrame message);

}  // namespace kyt_sdk_impl
