/*
 * Puts a RecvDataFromSdkHead in front of a client's data and hands both to the data proxy. Both
 * entry points end in send(). They differ in the command, and in whether an empty transfer head
 * goes between the head and the data. Only the heads are built here, on the stack. The data stay
 * in the caller's memory until the frame is made.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/anti_data_request.h"

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/heads.ksb.h"

namespace kyt_sdk_impl {
namespace {

// Sends the data with `front` zeros before them.
int32_t send(uint32_t command, const AccountRecord& account, std::span<const uint8_t> data,
             size_t front = 0) {
  const size_t length = front + data.size();
  // data_len_ has 16 bits and counts the zeros too. With 20 zeros, 65515 bytes of data still pass,
  // and 65516 would become the length 0.
  if (length > UINT16_MAX) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "recv antibot msg too long. data_len=%zu",
                           data.size());
    return -1;
  }
  RecvDataFromSdkHead head{};
  head.channel_id_ = static_cast<uint16_t>(account.channel_id_);
  head.room_id_ = static_cast<uint16_t>(account.world_id_);
  head.game_channel_id_ = static_cast<uint16_t>(account.channel_id_);
  head.time_stamp_ = static_cast<uint32_t>(QOL_OS::wall_seconds());
  head.to_busi_id_ = 1;
  head.from_busi_id_ = 1;
  head.data_len_ = static_cast<uint16_t>(length);

  // The buffer starts as zeros, so the `front` bytes behind the packed head already are the empty
  // transfer head.
  uint8_t heads[sizeof(head) + sizeof(CSChannelTransHead)] = {};
  size_t head_length = 0;
  int32_t result = head.pack_to_buffer(heads, sizeof(heads), &head_length);
  if (result != 0) return result;
  result = KytSdkCommSvc::send_pkg_to_data_proxy(
      command, &account, AppData(std::span(heads).first(head_length + front), data));
  if (result != 0)
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "send_pkg_to_backend failed, ret: %d", result);
  return result;
}

}  // namespace

int32_t send_anti_data_to_server(const AccountRecord& account, std::span<const uint8_t> data) {
  return send(commands::kAntiData, account, data);
}

int32_t send_channel_data_to_server(const AccountRecord& account, std::span<const uint8_t> data,
                                    TransferHead transfer_head) {
  const bool add = transfer_head == TransferHead::kAdd;
  return send(commands::kChannelData, account, data, add ? sizeof(CSChannelTransHead) : 0);
}

}  // namespace kyt_sdk_impl
