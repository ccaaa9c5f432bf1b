/*
 * Collects the shares of cut messages until the last piece comes, and then hands out the whole
 * frame in host order. add_recv_cache() finds the message by its sender and number, and append()
 * checks a piece before adding its share. A message leaves the map when it is whole, when its
 * first piece comes again, or when its timer runs out. One buffer goes back and forth between
 * whole_ and new messages, so a frame that was handed out is gone once another message begins.
 */
#include "commlib/comm/server/transport/piece_joiner.h"

#include "commlib/comm/server/transport/frame_pieces.h"
#include "commlib/qollib/log.h"

namespace {

constexpr char kAddName[] = "Comm_Big_AppFrame_Mgr::add_recv_cache";
constexpr uint32_t kLongestPiece = 65536;
constexpr QOL_Time_Value kPatience(10);

}  // namespace

int32_t PieceJoiner::add_recv_cache(const Comm_App_Frame& piece, Comm_App_Frame** whole) {
  *whole = nullptr;
  const RecvMsgKey key{piece.send_service_, piece.transaction_id_};
  // A sender that restarts numbers its messages from 0 again. Old pieces under the same number,
  // from before it was killed, must not be mixed with the new ones.
  if (piece.backfill_trans_id_ == 0) messages_.erase(key);
  // The entry is built in place and never moves, as its timer holds the object's address.
  const auto [place, is_new] = messages_.try_emplace(key, this, key);
  RecvMsgCache& message = place->second;
  if (is_new) {
    whole_.clear();
    message.frame.swap(whole_);
  }
  if (!message.append(piece)) return -1;
  QOL_LOG(QOL_LIB::kLogDebug,
          "[TAG:][framework] [%s] recv small pkg, send_service:%u|%u, seq:%u, buf_num:%u, "
          "pkg_seq:%u, cmd:%u",
          kAddName, key.req_service_.services_type_, key.req_service_.services_id_, key.req_seq_id_,
          message.piece_count, piece.backfill_trans_id_, piece.frame_command_);
  if (piece.frame_command_ != frame_pieces::kLastPieceCommand) return 0;

  // The bytes must be taken out before erase() destroys the message and, with it, its timer. The
  // head came from the first piece and its length covers only that piece, so the length is set
  // anew from the joined size.
  whole_ = std::move(message.frame);
  messages_.erase(place);
  *whole = reinterpret_cast<Comm_App_Frame*>(whole_.data());
  (*whole)->frame_len_ = static_cast<uint32_t>(whole_.size());
  return 0;
}

// Takes the key by value, as the caller's key_ is destroyed by erase().
void PieceJoiner::expire(RecvMsgKey key) {
  constexpr char kName[] = "RecvMsgKey::handle_timeout";
  QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][%s] expire msg, req_service: %u|%u, req_seq_id:%u",
                  kName, key.req_service_.services_type_, key.req_service_.services_id_,
                  key.req_seq_id_);
  messages_.erase(key);
  QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][%s] recv cache cnt:%zu", kName, messages_.size());
}

PieceJoiner::RecvMsgCache::RecvMsgCache(PieceJoiner* joiner, RecvMsgKey key)
    : joiner_(joiner), key_(key) {
  if (auto* queue = QOL_Timer_Queue::instance()) {
    timer_id_ = queue->schedule_timer(this, nullptr, kPatience);
  }
}

PieceJoiner::RecvMsgCache::~RecvMsgCache() {
  // The process may have deleted or replaced its timer queue since the timer was started.
  auto* queue = QOL_Timer_Queue::instance();
  // In another queue the same number may belong to another handler, which must not lose its timer.
  if (queue && queue->handler_of(timer_id_) == this) queue->cancel_timer(timer_id_);
}

int PieceJoiner::RecvMsgCache::handle_timeout(const QOL_Time_Value&, const void*) {
  joiner_->expire(key_);  // deletes this object
  return 0;
}

bool PieceJoiner::RecvMsgCache::append(const Comm_App_Frame& piece) {
  if (spoilt_ || !is_next(piece)) {
    spoilt_ = true;
    // A new vector gives back the memory, which may be up to 10 MiB; clear() would hold it until
    // the message is erased.
    frame = std::vector<uint8_t>();
    return false;
  }
  if (piece_count == 0) {
    // A relay on the way may have changed the services. It changes them in the piece head only.
    Comm_App_Frame head = frame_pieces::inner_head(piece);
    head.set_frame_services(piece.recv_service_, piece.send_service_, piece.proxy_service_);
    const auto* bytes = reinterpret_cast<const uint8_t*>(&head);
    frame.assign(bytes, bytes + sizeof(head));
  }
  const auto share = frame_pieces::share(piece);
  frame.insert(frame.end(), share.begin(), share.end());
  ++piece_count;
  return true;
}

bool PieceJoiner::RecvMsgCache::is_next(const Comm_App_Frame& piece) const {
  // piece_count is also the next index: after pieces 0 and 1 it is 2, so a second piece 1 is
  // refused.
  if (piece.backfill_trans_id_ != piece_count) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError,
                    "[TAG:][framework] [%s] pkg seq out of range, seq: %u, recv_num:%u", kAddName,
                    piece.backfill_trans_id_, piece_count);
    return false;
  }
  // The first test must stay in front: inner_head() and share() need a piece longer than two
  // heads.
  if (piece.frame_len_ <= frame_pieces::kHeads || piece.frame_len_ > kLongestPiece ||
      frame_pieces::inner_head(piece).frame_len_ != piece.appdata().size() ||
      frame.size() + frame_pieces::share(piece).size() > frame_pieces::kLongestFrame) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][framework] bad small frame, frame_datalen: %d",
                    static_cast<int>(piece.frame_len_ - frame_pieces::kHeads));
    return false;
  }
  return true;
}
