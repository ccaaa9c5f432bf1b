/*
 * Builds outgoing messages in one reused buffer, sends them whole or cut into pieces, and passes
 * incoming pieces to a joiner. Short data, records and data with an account are built in message_
 * and go through send_appframe(), while long data without an account go straight to push_pieces().
 * The way to a socket uses the same cutter, but starts from the caller's frame and puts each
 * header in network order for the time of the write. As message_ and cutter_ serve one message at
 * a time, a sink must not post through the same manager while it takes a frame.
 */
#include "commlib/comm/server/transport/big_frame_manager.h"

#include <algorithm>
#include <cerrno>

#include "commlib/comm/frame/frame_account.h"
#include "commlib/comm/protocol/framework_config.ksb.h"
#include "commlib/comm/result_code.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/net/socket_error.h"

namespace {

using frame_pieces::kLongestData;
using frame_pieces::kLongestFrame;
using frame_pieces::kLongestUncut;
using QOL_LIB::kLogError;

constexpr char kSendName[] = "Comm_Big_AppFrame_Mgr::send_appframe";
constexpr size_t kLongestKeyValues = 200;

// Keys and values are added up without separators, and the limit itself still fits: a key of 4
// bytes with a value of 196 passes, one more byte is refused.
bool key_values_fit(const MessageExtras& extras, uint32_t command) {
  if (!extras.key_values) return true;
  size_t length = 0;
  for (const auto& [key, value] : *extras.key_values) length += key.size() + value.size();
  if (length <= kLongestKeyValues) return true;
  QOL_LOG_LIMITED(kLogError,
                  "[TAG:][framework] [%s] kv map len oversize cmd:%u kv_len:%zu max_len:%zu",
                  kSendName, command, length, kLongestKeyValues);
  return false;
}

bool write_frame(Comm_App_Frame& frame, QOL_Tcp_Socket& socket, QOL_Time_Value* timeout) {
  // The length is kept aside because the next step converts the header in place, after which
  // frame_len_ can't be used as a number.
  const uint32_t length = frame.frame_len_;
  frame.framehead_hton();
  const bool written = socket.send_n(&frame, length, timeout) > 0;
  // The header is restored even if the write failed, since callers log its fields and the caller's
  // frame must come back unchanged.
  frame.framehead_ntoh();
  return written;
}

}  // namespace

void Comm_Big_AppFrame_Mgr::set_proto_versions(const CommonInfo& config) {
  // Clearing first lets a new configuration drop old entries. If a type is listed twice, insert()
  // keeps the first entry.
  proto_versions_.clear();
  for (uint32_t i = 0; i < config.recvsvr_proto_version_cnt_; ++i) {
    const auto& entry = config.recvsvr_proto_version_list_[i];
    proto_versions_.insert({uint32_t{entry.svr_type_}, uint32_t{entry.proto_version_}});
  }
}

uint32_t Comm_Big_AppFrame_Mgr::get_recv_proto_version(ServicesId receiver) const {
  // Versions are kept by type, so the receiver's id plays no part. A type that isn't listed gets
  // 0, the current version.
  const auto found = proto_versions_.find(receiver.services_type_);
  return found == proto_versions_.end() ? 0 : found->second;
}

Comm_App_Frame& Comm_Big_AppFrame_Mgr::begin_message(const Comm_App_Frame& head) {
  // The large buffer is allocated at the first message and then reused, so the frame returned here
  // is overwritten by the next message.
  if (!message_) message_ = Comm_App_Frame::create(kLongestFrame);
  *message_ = frame_pieces::outgoing_head(head);
  // The frame starts as a bare header, whatever length the caller's head had. Data, and then the
  // account, are added behind it and raise the length.
  message_->frame_len_ = sizeof(Comm_App_Frame);
  return *message_;
}

int32_t Comm_Big_AppFrame_Mgr::post_buf_to_msgqueue(const Comm_App_Frame& head,
                                                    std::span<const uint8_t> data, FrameSink& sink,
                                                    MessageExtras extras) {
  // This test must come before the copy into message_ below, which doesn't check the length.
  if (data.size() > kLongestData) {
    QOL_LOG(kLogError, "[TAG:][framework] [%s] buf len too long, %zu",
            "Comm_Big_AppFrame_Mgr::post_buf_to_msgqueue", data.size());
    return -1;
  }
  // If no account follows the data, the pieces are cut from the caller's bytes without a copy.
  if (sizeof(head) + data.size() > kLongestUncut && !extras.account) {
    // This path skips send_appframe(), so it has to check the key values itself before the first
    // piece goes out.
    return key_values_fit(extras, head.frame_command_) ? push_pieces(head, data, sink, extras) : -1;
  }
  Comm_App_Frame& frame = begin_message(head);
  std::ranges::copy(data, frame.appdata_start());
  frame.frame_len_ += static_cast<uint32_t>(data.size());
  return send_appframe(sink, extras);
}

int32_t Comm_Big_AppFrame_Mgr::post_msg_to_msgqueue(const Comm_App_Frame& head,
                                                    const AppData& record, FrameSink& sink,
                                                    MessageExtras extras) {
  Comm_App_Frame& frame = begin_message(head);
  const uint32_t version = get_recv_proto_version(head.recv_service_);
  // The record is encoded in the version that the receiver's type understands. If that fails,
  // nothing has reached the sink, and the next begin_message() resets the half-built frame.
  if (const int32_t result = frame.appdata_encode(kLongestData, record, 0, nullptr, version)) {
    QOL_LOG(kLogError,
            "[TAG:][framework] [%s]KSB encode fail.ret =%d,Please check your code and buffer len.",
            "Comm_Big_AppFrame_Mgr::post_msg_to_msgqueue", result);
    return result;
  }
  return send_appframe(sink, extras);
}

// Needs a message that begin_message() has started, as message_ is null before the first one.
int32_t Comm_Big_AppFrame_Mgr::send_appframe(FrameSink& sink, MessageExtras extras) {
  Comm_App_Frame& frame = *message_;
  // The account is appended before the length is compared below, because it can make a frame that
  // just fitted too long to go uncut.
  if (const int32_t result =
          CommFrameAcountParser::pack_account_to_frame(&frame, kLongestFrame, extras.account)) {
    QOL_LOG_LIMITED(kLogError, "[TAG:][framework] [%s] pack account buf fail, ret:%d", kSendName,
                    result);
    return result;
  }
  if (!key_values_fit(extras, frame.frame_command_)) return -1;
  if (frame.frame_len_ <= kLongestUncut) return sink.push_back_sendpipe(frame, extras);
  return push_pieces(frame, frame.appdata(), sink, extras);
}

int32_t Comm_Big_AppFrame_Mgr::push_pieces(const Comm_App_Frame& head,
                                           std::span<const uint8_t> data, FrameSink& sink,
                                           MessageExtras extras) {
  // The sink is asked once about all pieces together. If it refuses, the cutter isn't started, the
  // loop is skipped, and the sink's code is logged and returned below.
  int32_t result = sink.check_room(head, frame_pieces::length_in_pieces(data.size()));
  if (result == 0) cutter_.begin(head, data);
  while (result == 0) {
    const Comm_App_Frame* piece = cutter_.next();
    // This is the one successful way out: no piece is left. Whoever reaches the log line below has
    // a result other than 0.
    if (!piece) return 0;
    result = sink.push_back_sendpipe(*piece, extras);
  }
  QOL_LOG_LIMITED(kLogError, "[TAG:][framework] [%s] push back sendpipe fail, ret:%d", kSendName,
                  result);
  return result;
}

int32_t Comm_Big_AppFrame_Mgr::send_plov_frame_n(Comm_App_Frame& frame, QOL_Tcp_Socket& socket,
                                                 QOL_Time_Value* timeout) {
  // A frame of exactly kLongestUncut bytes still goes out in one write, the same limit as in
  // send_appframe().
  if (frame.frame_len_ <= kLongestUncut) {
    if (write_frame(frame, socket, timeout)) return 0;
    QOL_LOG(kLogError,
            "[TAG:][framework] SEND cmd [%u] bytes[%u] frame To Svr fail errno =%d, error [%s]. ",
            frame.frame_command_, frame.frame_len_, errno, QOL_OS::error_text(errno));
    return comm::kSendFailed;
  }
  if (frame.frame_len_ > kLongestFrame) {
    QOL_LOG(kLogError, "[TAG:][framework] [%s] pack big frame fail, ret:%d",
            "Comm_Big_AppFrame_Mgr::send_plov_frame_n", -1);
    return -1;
  }
  // The pieces get headers of their own from the cutter, so the header of the caller's frame isn't
  // converted on this path.
  cutter_.begin(frame, frame.appdata());
  while (Comm_App_Frame* piece = cutter_.next()) {
    // If a write fails midway, the pieces before it have already been sent and aren't taken back,
    // so the receiver is left with an unfinished message.
    if (!write_frame(*piece, socket, timeout)) {
      QOL_LOG(kLogError,
              "[TAG:][framework] SEND big frame To Svr fail, length = %u, errno =%d, error [%s]. ",
              piece->frame_len_, errno, QOL_OS::error_text(errno));
      return comm::kSendFailed;
    }
    QOL_LOG(QOL_LIB::kLogDebug,
            "[TAG:][framework] SEND big frame To Svr succ, length = %u, out cmd:%u, "
            "snd_secvice:%u|%u, recv_service:%u|%u, trans_id:%u, send_seq:%u",
            piece->frame_len_, piece->frame_command_, piece->send_service_.services_type_,
            piece->send_service_.services_id_, piece->recv_service_.services_type_,
            piece->recv_service_.services_id_, piece->transaction_id_, piece->backfill_trans_id_);
  }
  return 0;
}

int32_t Comm_Big_AppFrame_Mgr::proc_recv_frame(Comm_App_Frame& frame, Comm_App_Frame** whole) {
  // An uncut frame is handed back without a copy, so `whole` lives only as long as the caller's
  // frame.
  if (!frame_pieces::is_piece(frame)) {
    *whole = &frame;
    return 0;
  }
  // A result of 0 doesn't mean that a message is complete: until the last piece arrives, `whole`
  // is null, and callers have to test both.
  const int32_t result = joiner_.add_recv_cache(frame, whole);
  if (result != 0) {
    QOL_LOG_LIMITED(kLogError, "[TAG:][framework] [%s] add recv cache fail, ret:%d",
                    "Comm_Big_AppFrame_Mgr::proc_recv_frame", result);
  }
  return result;
}
