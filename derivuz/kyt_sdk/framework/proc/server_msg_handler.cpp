/*
 * Fetches one frame at a time from the receive pipe, opens it if it wraps another one, and hands
 * it to the plugin that owns its command. What goes wrong on the way is counted or logged and ends
 * with that frame, so the caller can go on until the pipe is empty. The handler reuses one buffer
 * and one account record for all frames, so fetches must not overlap, and a message is good only
 * until the next fetch.
 */
#include "derivuz/kyt_sdk/framework/proc/server_msg_handler.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/plugin/command_owner.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

// Returns the frame that lies in the body of this one, or null unless it fills the body exactly.
// The backend sends the head of such a frame in host order, so nothing is converted.
const Comm_App_Frame* unwrap(const ServerMsgFrame& message) {
  const auto body = message.frame->appdata();
  const auto* inner = reinterpret_cast<const Comm_App_Frame*>(body.data());
  // The size is checked first, because a shorter body has no complete length field to read. A head
  // with a body of one byte must state sizeof(Comm_App_Frame) + 1, no more and no less.
  if (body.size() >= sizeof(Comm_App_Frame) && inner->frame_len_ == body.size()) return inner;

  // The log line needs the same care: without a whole head it shows the size of the body, and 0 as
  // the command.
  const bool has_head = body.size() >= sizeof(Comm_App_Frame);
  SDK_LOG_PLAYER_LIMITED(kLogError, *message.account,
                         "received an error Comm_App_Frame, original frame len: %zu, current frame "
                         "len|cmd: %zu|%u",
                         size_t{message.frame->frame_len_},
                         has_head ? size_t{inner->frame_len_} : body.size(),
                         has_head ? inner->frame_command_ : 0);
  return nullptr;
}

bool is_closed(uint32_t command) {
  return KytSdkFramework::if_the_interface_closed(kInterfaceServerMessages) &&
         !KytSdkFramework::is_special_open_down_cmd(command);
}

}  // namespace

KytSdkServerMsgHandler& KytSdkServerMsgHandler::instance() {
  // Never destroyed, so it stays usable while the process exits.
  static auto* const handler = new KytSdkServerMsgHandler;
  return *handler;
}

int32_t KytSdkServerMsgHandler::fetch_a_frame(ServerMsgFrame* message) {
  int32_t result = 0;
  const Comm_App_Frame* frame =
      KytSdkIOHelper::get_recv_appframe(buffer_.get(), kBufferSize, &account_, &result);
  if (!frame) return result;
  *message = {frame, &account_};
  SDK_LOG_PLAYER(kLogDebug, account_, "received buf len: %zu", size_t{frame->frame_len_});
  return 0;
}

int32_t KytSdkServerMsgHandler::proc_received_server_msg() {
  ServerMsgFrame message{};
  const int32_t result = fetch_a_frame(&message);
  // An empty pipe is the normal end of the caller's loop, and so is neither counted nor logged.
  if (result == kReceivePipeEmpty) return kNoFrameLeft;
  if (result != 0) {
    count(KytSdkStatId::kReceivePipeFailed);
    SDK_LOG_LIMITED(kLogError, "fail to fetch frame from socket channel, ret: %d", result);
    return kFetchFailed;
  }
  // The result is dropped: a broken frame, one without a plugin and one whose plugin failed all
  // count as done.
  proc_recv_frame(message);
  return 0;
}

int32_t proc_recv_frame(ServerMsgFrame message) {
  count(KytSdkStatId::kFramesDispatched, message.frame->frame_command_);
  // Opens one level only. A wrapped frame within a wrapped frame goes on under its own command.
  // Both the wrapper and its content are counted as dispatched.
  if (message.frame->frame_command_ == commands::kWrappedFrame) {
    message.frame = unwrap(message);
    if (!message.frame) return kBadArgument;
    count(KytSdkStatId::kFramesDispatched, message.frame->frame_command_);
  }
  const uint32_t command = message.frame->frame_command_;
  // Checked after unwrapping, so the exceptions apply to the inner command. A frame dropped here
  // has already been counted.
  if (is_closed(command)) return 0;

  const int32_t id = get_plugin_id(*message.frame);
  SDK_LOG_PLAYER(kLogDebug, *message.account, "frame_command: %u, dest_plugin_id: %d, len: %zu",
                 command, id, size_t{message.frame->frame_len_});
  IKytSdkPlugin* const plugin = KytSdkPluginMgr::instance().get_active_plugin(id);
  if (!plugin) {
    count(KytSdkStatId::kFramesWithoutPlugin, command);
    return kNoPluginForFrame;
  }
  const int32_t result = plugin->on_server_msg(message);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, *message.account, "plugin %d on_server_msg failed, ret: %d", id,
                         result);
  count(KytSdkStatId::kServerMessagesFailed, static_cast<uint32_t>(id));
  return kPluginServerMsgFailed;
}

}  // namespace kyt_sdk_impl
