/*
 * Takes a decoded frame of the backend to the client of one account. forward_data_to_client() is
 * the entry: it decodes the body into received_, has the time written into it, sends it and
 * reports the outcome. The private methods below it choose the form, first by the kind of client
 * and then, for a PC, by command and setting. Both buffers are members that the next frame
 * overwrites, so a span into them must not be kept beyond the call.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/client_data.h"

#include <cstring>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/antibot_time.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/pieces_for_pc.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/pc_dp_head.ksb.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint16_t kPunishment = 20;  // a sender with this id wants to know the result

// Both ids stand for players' clients.
bool is_for_clients(uint16_t busi_id) { return busi_id == 1 || busi_id == 10; }

}  // namespace

int32_t ClientDataRoad::forward_data_to_client(const Comm_App_Frame& frame,
                                               const AccountRecord& account) {
  const uint32_t command = frame.frame_command_;
  SDK_LOG_PLAYER(kLogTrace, account, "recv cmd: %u, uin: %u, trans_id: %u", command,
                 frame.frame_uin_, frame.transaction_id_);

  // This fills the member received_, not a local copy. `data` below points into it and holds only
  // until the next frame is decoded.
  int32_t result = frame.appdata_decode(received_);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "unpack forward data to client pkg failed, ret: %d",
                           result);
    return kBodyInvalid;
  }
  if (!is_for_clients(received_.to_busi_id_)) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "invalid to_busi_id: %u, cmd: %u, uin: %u, trans_id: %u",
                           received_.to_busi_id_, command, frame.frame_uin_, frame.transaction_id_);
    // The frame counts as handled although nothing was sent. A punishment with such an id gets no
    // punish result either, because this return comes first.
    return 0;
  }

  const std::span data(received_.data_, received_.data_len_);
  // The time is written in place and before anything is sent. For a PC client the checksum of the
  // pieces is therefore taken over the data with the time already in them.
  result = proc_special_antibot_pkg(data, QOL_OS::gettimeofday().to_msec());
  // A package that was cut short is only logged here. It still goes to the client, unchanged.
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "proc_special_antibot_pkg on_server_msg fail, ret: %d", result);
  }
  // The outcome stays in a variable of its own, because `result` is reused for the answer about a
  // punishment and must not decide what this method returns.
  const int32_t sent = send_channel_proto_data(command, account, data);
  if (received_.from_busi_id_ == kPunishment) {  // in addition to the DataToClientAck
    SDK_LOG_PLAYER(kLogDebug, account,
                   "recv punish with feed back, uin: %u, room id: %u, trans_id: %u, ret: %d",
                   frame.frame_uin_, received_.room_id_, frame.transaction_id_, sent);
    // The backend gets the outcome of the sending here, 0 or an error. If this answer itself
    // fails, that is logged, and the return value still depends on `sent` alone.
    result = KytSdkCommSvc::response_punish_result(&account, received_.room_id_, sent,
                                                   frame.transaction_id_);
    if (result != 0) SDK_LOG_LIMITED(kLogError, "fail to response punish result, ret: %d", result);
  }
  if (sent != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "fail to send data to client, cmd: %u, uin: %u, trans_id: %u, ret: %d",
                           command, frame.frame_uin_, frame.transaction_id_, sent);
    return kClientNotReached;
  }
  SDK_LOG_PLAYER(kLogDebug, account,
                 "succ forward data to client, cmd: %u, uin: %u, trans_id: %u, send_service: %u|%u",
                 command, frame.frame_uin_, frame.transaction_id_,
                 frame.send_service_.services_type_, frame.send_service_.services_id_);
  return 0;
}

int32_t ClientDataRoad::send_channel_proto_data(uint32_t command, const AccountRecord& account,
                                                Data data) {
  if (!KytSdkAccountAdapter::is_mobile_game_client(&account))
    return send_pc_channel_proto_data(command, account, data);
  return KytSdkCommSvc::send_data_to_client(0, account, data.data(),
                                            static_cast<uint16_t>(data.size()));
}

int32_t ClientDataRoad::send_pc_channel_proto_data(uint32_t command, const AccountRecord& account,
                                                   Data data) {
  // Both conditions are needed. With the setting on, a PC client still gets the data of other
  // commands in pieces.
  const bool in_one_piece =
      command == commands::kMoreDataForClient && KytSdkFramework::if_diff_down_proto_type();
  const int32_t result = in_one_piece ? send_pc_dp_proto_data(account, data)
                                      : send_pc_game_channel_proto_data(
                                            account, data, KytSdkCommSvc::send_data_to_client);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "fail to send pc anti data to client, len :%zu, ret: %d", data.size(),
                           result);
    // The exact error is only in the log. A punish result for a PC client thus carries -1, while
    // for a mobile client it carries what send_data_to_client() returned.
    return -1;
  }
  SDK_LOG_PLAYER(kLogDebug, account, "succ send pc anti data to client, len :%zu", data.size());
  return 0;
}

int32_t ClientDataRoad::send_pc_dp_proto_data(const AccountRecord& account, Data data) {
  constexpr size_t kZeros = 4;  // the client expects them in front of the dp head
  size_t front = 0;
  if (KytSdkFramework::if_dp_anti_data_merge()) {
    // The buffer still holds bytes of an earlier frame, so the zeros have to be written each time.
    memset(send_buffer_, 0, kZeros);
    DPInterDataHead head;
    head.construct();
    // The size covers the data alone. "hello" gives 5, although 4 zeros and a head of 5 bytes
    // stand in front and 14 bytes are sent.
    head.packet_size_ = static_cast<uint16_t>(data.size());
    head.data_type_ = 1;
    head.pack_to_buffer(send_buffer_ + kZeros, sizeof(head), nullptr);
    front = kZeros + sizeof(head);
  }
  // `front` is at most 9, so the subtraction can't wrap. Behind a head, 65535 - 9 = 65526 bytes of
  // data still fit. The check also keeps the sum below within the 16 bits of `length`.
  if (data.size() > sizeof(send_buffer_) - front) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "too small send buffer for data len: %zu, dp head len: %zu", data.size(),
                           front);
    return -1;
  }
  memcpy(send_buffer_ + front, data.data(), data.size());
  const auto length = static_cast<uint16_t>(front + data.size());
  const int32_t result = KytSdkCommSvc::send_data_to_client(0, account, send_buffer_, length);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to send pc dp data to client, ret: %d",
                           result);
  } else {
    SDK_LOG_PLAYER(kLogTrace, account, "succ send pc dp data to client, len: %u", length);
  }
  return result;
}

}  // namespace kyt_sdk_impl
