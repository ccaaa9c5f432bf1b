/*
 * Sends the game's pictures to the backend and hands the verdicts to the game's callback.
 * from_game() enters a picture into pending_ before it sends the request, so that the reply can
 * find it. From there, either from_backend() takes it out by the key in the reply, or proc() does
 * when its time is over. Both take the entry out before they tell the game, so a picture gets at
 * most one notice.
 */
#include "derivuz/kyt_sdk/uic/picture/picture_check_plugin.h"

#include <algorithm>
#include <cinttypes>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/memory/table_nodes.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/uic/backend/check_request.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/request/game_encoding.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"
#include "derivuz/kyt_sdk/uic/request/request_id.h"

namespace kyt_sdk_impl {
namespace {

using QOL_LIB::bounded_strcpy;

// The error code for a picture whose reply didn't come in time. With a reply, the backend's
// err_code_ stands in the same field.
constexpr uint32_t kTimeOutError = 581;

int64_t wall_ms() { return QOL_OS::gettimeofday().to_msec(); }

// role_name_len counts units of the game's encoding, but the span counts bytes: 5 units of 2 bytes
// give a span of 10.
std::span<const char> role_name_of(const KytSdkPictureCheckInfo& picture) {
  if (!picture.role_name) return {"", 0};
  return {picture.role_name, picture.role_name_len * unit_size(game_encoding())};
}

UicCheckReq& make_request(const KytSdkPictureCheckInfo& picture, const AccountRecord& account,
                          uint32_t seq, const char* request_id) {
  UicCheckReq& request = begin_check_request({.account = account,
                                              .seq = seq,
                                              .request_id = request_id,
                                              .scene_id = picture.scene_id,
                                              .role_level = picture.role_level,
                                              .role_name = role_name_of(picture)});
  // A role name that can't be converted shows up as this check type in the head of the request. It
  // is logged and counted, but the picture is still sent.
  if (request.comm_head_.check_type_ == kRoleNameNotConverted) {
    const TextEncoding encoding = game_encoding();
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "%s to utf8 fail, ret = -1",
                           encoding == TextEncoding::kGbk ? "gbk" : "unicode");
    count(KytSdkStatId::kPictureRoleNamesNotConverted, static_cast<uint32_t>(encoding));
  }
  request.busi_data_.pic_cnt_ = 1;
  UicPicItem& item = request.busi_data_.pic_list_[0];
  bounded_strcpy(item.pic_url_, picture.pic_url);
  item.pic_scene_ = picture.pic_type;
  item.punish_key_[0] = '\0';
  if (picture.extra_data) {
    auto& other = request.other_data_.other_;
    // At most sizeof(other) - 1 bytes are copied, which leaves the last one for the NUL. Longer
    // extra data is cut.
    bounded_strcpy(other, picture.extra_data,
                   std::min(size_t{picture.extra_data_len}, sizeof(other) - 1));
  }
  return request;
}

// The verdict borrows its texts: error_msg belongs to the caller and callback_data to `picture`.
// Both must live until the callback and the bill are done.
KytSdkPictureCheckResult verdict_on(const PendingPicture& picture, const AccountRecord& account,
                                    uint32_t error_code, const char* error_msg, uint32_t label) {
  return {.account = KytSdkAccountAdapter::to_public(account),
          .error_code = error_code,
          .error_msg = error_msg,
          .label = label,
          .check_desc = "",
          .callback_data_len = picture.callback_data_.length,
          .callback_data = picture.callback_data_.bytes};
}

}  // namespace

KytSdkUicPictureCheckPlugin::KytSdkUicPictureCheckPlugin()
    : FeaturePlugin({.not_inited = kPictureCheckNotInited,
                     .no_message = kNoPicture,
                     .no_message_text = "notify_data is NULL"}) {}

// capacity_ is 0 until this has run, and from_game() hands it to pending_.add() for each picture.
// So it is set before the init() of the base class.
int32_t KytSdkUicPictureCheckPlugin::init(void* argument) {
  // The configured number is rounded up to a table size.
  capacity_ = QOL_LIB::suggest_node_count(KytSdkFramework::get_pic_check_max_cache_node_cnt());
  return FeaturePlugin::init(argument);
}

int32_t KytSdkUicPictureCheckPlugin::from_game(const KytSdkPictureCheckInfo& picture) {
  const AccountRecord account = KytSdkAccountAdapter::from_public(picture.account);
  const auto settings = config()->uic_config_.pic_check_conf_;
  const int64_t begin = wall_ms();
  // The size must be that of the entry's field, 128, because gen_request_id() takes a reference to
  // an array of just that length.
  char request_id[sizeof(PendingPicture::request_id_)];
  const uint32_t seq =
      pending_.add(account, std::chrono::milliseconds(settings.req_timeout_), capacity_,
                   [&](PendingPicture& entry) {
                     // The id contains the sequence number, which add() has set by the time it
                     // calls this function. The id also goes into the local array, because the
                     // code below must not touch the entry: once add() has returned, proc() may
                     // take it out.
                     gen_request_id(account, entry.seq_, request_id);
                     bounded_strcpy(entry.request_id_, request_id);
                     entry.callback_data_.assign(picture.callback_data, picture.callback_data_len);
                     entry.begin_ms_ = begin;
                   });
  // 0 means that the table took nothing. Nothing waits then, so no notice follows, and the return
  // value is all that the game gets.
  if (seq == 0) {
    count(KytSdkStatId::kPendingPicturesFull);
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to add cache");
    return kTooManyPictures;
  }
  count(KytSdkStatId::kPicturesCached);
  SDK_LOG_PLAYER(kLogDebug, account,
                 "seq: %u, request id: %s, callback data: %p, callback data len: %d", seq,
                 request_id, picture.callback_data, picture.callback_data_len);

  UicCheckReq& request = make_request(picture, account, seq, request_id);
  const ServicesId service(static_cast<uint16_t>(settings.backend_service_), 0);
  const int32_t result = KytSdkCommSvc::send_pkg_to_backend(commands::kPictureRequest, &account,
                                                            request, service, {kBusiProxy, 0});
  // Only a request that went out gets this bill. A picture whose sending failed can still get the
  // bill of a time-out later.
  if (result == 0) bill_picture_sent(picture, seq, request);
  SDK_LOG_PLAYER(kLogDebug, account,
                 "begin:%" PRId64 " ms, spent_time:%" PRId64
                 " ms, ret:%d scene_id_:%d role_level:%d, role_name:%s, pic_url:%s, "
                 "head_pic_url:%s, pic_type:%d",
                 begin, wall_ms() - begin, result, picture.scene_id, picture.role_level,
                 request.user_data_.send_account_.role_name_, picture.pic_url,
                 picture.head_pic_url ? picture.head_pic_url : "", picture.pic_type);
  if (result == 0) return 0;
  count(KytSdkStatId::kPictureRequestsFailed);
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to send check req, ret: %d", result);
  // The entry stays in pending_. So, besides this error, the game gets a kTimeOut notice later,
  // unless stop() clears the table first.
  return kPictureNotSent;
}

int32_t KytSdkUicPictureCheckPlugin::from_backend(const Comm_App_Frame& frame,
                                                  const AccountRecord& account) {
  if (frame.frame_command_ == commands::kPictureReply)
    return on_recv_picture_check_result(frame, account);
  // An unknown command is logged, but the caller gets 0 as for a reply that was handled.
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "invalid cmd: %u", frame.frame_command_);
  return 0;
}

// If the reply is of no use, its picture waits on until its time is over.
int32_t KytSdkUicPictureCheckPlugin::on_recv_picture_check_result(const Comm_App_Frame& frame,
                                                                  const AccountRecord& account) {
  // The type of its own keeps this record apart from others that code on the same thread may get
  // for a UicCheckBatchRsp. verdict.error_msg points into the record, so it must stay unchanged
  // until the bill is written.
  struct PictureReply : UicCheckBatchRsp {};
  UicCheckBatchRsp& reply = QOL_LIB::thread_own<PictureReply>();
  if (const int32_t result = frame.appdata_decode(reply); result != 0) {
    SDK_LOG_LIMITED(kLogError, "decode response frame error, ret: %d", result);
    return result;
  }
  // The key of the entry comes from the reply's own JSON, such as
  // {"seq_":7,"channel_id_":1,"account_type_":1,"account_":"abc"}, and not from `account`.
  const auto package = src_pkg_callback_unpack(reply.callbackdata_);
  if (!package) {
    count(KytSdkStatId::kPictureRepliesUnreadable);
    return kPictureReplyUnreadable;
  }
  // This must come before take(): otherwise the entry would be gone, and no time-out could tell
  // the game. It also makes sure that there is a first result to read the label from.
  if (reply.pic_result_cnt_ == 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "response picture check count is zero");
    count(KytSdkStatId::kPictureRepliesEmpty);
    return kPictureReplyEmpty;
  }
  // take() removes the entry. So a second reply for the same picture, or one after the time-out,
  // finds nothing and ends in kNoPictureWaits.
  const auto picture = pending_.take(*package);
  if (!picture) {
    count(KytSdkStatId::kPictureRepliesLate);
    SDK_LOG_LIMITED(kLogError, "can not find node, account: %s, account type: %u, seq: %u",
                    package->account_, package->account_type_, package->seq_);
    return kNoPictureWaits;
  }

  const KytSdkPictureCheckResult verdict = verdict_on(
      *picture, account, reply.err_code_, reply.err_msg_, reply.pic_result_list_[0].image_type_);
  const int64_t end = wall_ms();
  // The wall clock can be set back while a picture waits. With a begin of 5000 and an end of 4000,
  // this gives 0 instead of -1000, so the time bucket never gets a negative number.
  const int64_t spent = std::max<int64_t>(end - picture->begin_ms_, 0);
  count(KytSdkStatId::kPictureRepliesTaken, reply.pic_result_cnt_);
  count(KytSdkStatId::kPictureLabels, verdict.label);
  count(KytSdkStatId::kPictureReplyTimes, get_time_bucket(spent));
  // What the callback returns is only logged. The picture is already out of the table, so a
  // failure here doesn't lead to another try.
  const int32_t result = tell_game({PictureNotice::kReply, verdict});
  SDK_LOG_PLAYER(
      kLogDebug, account,
      "picture check callback result: %d, spent_time:%" PRId64 " ms, begin:%" PRId64
      " ms, end:%" PRId64
      " ms, error_code:%d, lable:%d, error_msg:%s, check_desc:%s account.role_id:%" PRIu64,
      result, spent, picture->begin_ms_, end, verdict.error_code, verdict.label, verdict.error_msg,
      verdict.check_desc, account.role_id_);
  bill_picture_end(PictureEnd::kReply, *picture, verdict);
  return 0;
}

void KytSdkUicPictureCheckPlugin::proc() {
  if (pending_.size() == 0) return;
  // The time is read once for the whole pass. Pictures that come due while callbacks run are left
  // to the next pass, so slow callbacks can't keep this one going.
  const QOL_Time_Value now = QOL_OS::get_uptime();
  uint32_t expired = 0;
  // A thread that releases the library waits for this pass. So the loop ends early then.
  for (; KytSdkFramework::if_init_succ(); ++expired) {
    const auto picture = pending_.take_due(now);
    // The break skips the increment, so `expired` counts just the pictures that time_out() has
    // handled.
    if (!picture) break;
    time_out(*picture);
  }
  if (expired > 0)
    SDK_LOG_LIMITED(kLogInfo, "expire %u req, cur time = %" PRId64, expired, wall_ms());
}

void KytSdkUicPictureCheckPlugin::time_out(const PendingPicture& picture) {
  count(KytSdkStatId::kPicturesTimedOut);
  // Without a word from the backend, the label is kLabelClean, so a time-out by itself doesn't
  // mark a picture as dirty.
  const auto verdict =
      verdict_on(picture, picture.account_, kTimeOutError, "backend timeout", kLabelClean);
  // The notice has its own copy of the verdict, because the configuration may hide the error code
  // from the game. The game then gets 0 instead of 581, but can still tell a time-out by the cause
  // and the message.
  PictureNotice notice = {PictureNotice::kTimeOut, verdict};
  if (!KytSdkFramework::if_open_pic_errcode()) notice.verdict.error_code = 0;
  const int32_t result = tell_game(notice);
  SDK_LOG_PLAYER_LIMITED(
      kLogInfo, picture.account_,
      "seq: %u, request_id: %s, callback data len: %u, callback result: %d error_code:%d",
      picture.seq_, picture.request_id_, verdict.callback_data_len, result,
      notice.verdict.error_code);
  // The bill gets the unchanged verdict, so it shows 581 even if the game was told 0.
  bill_picture_end(PictureEnd::kTimeOut, picture, verdict);
}

// The callback gets the address of this function's copy, which is gone after the return. A game
// that needs the notice for longer must copy it, with its texts. Without a callback, the result is
// -1 and the notice is lost.
int32_t KytSdkUicPictureCheckPlugin::tell_game(PictureNotice notice) {
  if (const Callback function = callback()) return function(&notice);
  SDK_LOG_LIMITED(kLogFatal, "callback is null");
  return -1;
}

// The pictures that wait get neither a notice nor a bill. A reply that still comes for one of them
// ends in kNoPictureWaits.
int32_t KytSdkUicPictureCheckPlugin::stop() {
  pending_.clear();
  return 0;
}

}  // namespace kyt_sdk_impl
