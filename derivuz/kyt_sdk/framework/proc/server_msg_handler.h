// KytSdkServerMsgHandler takes the backend's frames out of the receive pipe, one at a time,
// and hands each to the plugin that it is for.
//
//   while (budget-- > 0 && handler.proc_received_server_msg() != kNoFrameLeft) {}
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

  // 0 when a frame was taken, whatever became of it, else kNoFrameLeft or kFetchFailed.
  int32_t proc_received_server_msg();

 private:
  int32_t fetch_a_frame(ServerMsgFrame* message);

  static constexpr uint32_t kBufferSize = 65536;
  const std::unique_ptr<uint8_t[]> buffer_ = std::make_unique<uint8_t[]>(kBufferSize);
  AccountRecord account_{};
};

// Hands a frame to its plugin: 0, kBadArgument for a broken one, kNoPluginForFrame or
// kPluginServerMsgFailed. A frame that nobody takes is lost.
int32_t proc_recv_frame(ServerMsgFrame message);

}  // namespace kyt_sdk_impl
