/*
 * Sends a chat text of the game to the backend, and later takes the reply to it. On the way out,
 * the request common to all checks is completed with sender details, the text in UTF-8 and the
 * extra data, then sent and billed. On the way back, the reply is decoded, its callback package
 * leads to the pending input, and both go to BackendVerdicts. Request and reply are kept per
 * thread and overwritten by the next one, so nothing may hold on to them.
 */
#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "commlib/comm/version.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/version_info.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/uic/backend/check_request.h"
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"
#include "derivuz/kyt_sdk/uic/request/field_writer.h"
#include "derivuz/kyt_sdk/uic/request/text_conversion.h"

namespace kyt_sdk_impl::SrcCheckHandler {
namespace {

using QOL_LIB::bounded_strcpy;

constexpr uint32_t kUtf8 = 1;

// Call this after begin_check_request(), which empties these same fields.
void complete_sender(const KytSdkUicInputInfo& input, UicAccount* sender) {
  // Made once and never destroyed, so a thread that still sends while the process exits can read
  // it.
  static const std::string* const system =
      new std::string(KytSdkFrameworkHelper::get_os_type_name());
  sender->area_id_ = input.area_id_;
  bounded_strcpy(sender->client_version_, kBuildVersion);
  bounded_strcpy(sender->svr_ip_, system->c_str());  // the backend wants no address here
  bounded_strcpy(sender->role_pic_url_, input.head_pic_url_);
}

int32_t add_text(const KytSdkUicInputInfo& input, TextEncoding encoding, UicBusiData* data) {
  data->text_cnt_ = 1;
  UicTextItem& item = data->text_list_[0];
  // A text that is too long is logged but not refused. The request holds its beginning, and
  // JudgedText judges the rest when the reply comes.
  if (input.msg_len_ >= sizeof(item.text_)) {
    SDK_LOG_LIMITED(kLogError, "message_len = %u is so bigger", input.msg_len_);
  }
  item.text_scene_ = 0;
  item.text_code_ = kUtf8;
  item.text_language_ = input.language_;
  // For door level 3 the field reads "door_level_=3".
  FieldWriter(item.punish_key_) << "door_level_=" << input.door_level_;
  const int32_t result = game_text_to_utf8(encoding, input.msg_, item.text_);
  if (result != 0) count(KytSdkStatId::kTextNotConverted);
  return result;
}

}  // namespace

int32_t handle_chat_user_input_src(const KytSdkUicInputInfo& input, uint32_t seq) {
  // The field needs room for the NUL, so an account as long as the field is already refused. Cut
  // short, it could name another player.
  if (strlen(input.account_) >= sizeof(UicAccount::account_)) {
    SDK_LOG_BARE_LIMITED(kLogError,
                         "[" SDK_FUNCTION_FORMAT "], src openid is too long, openid = %s",
                         SDK_FUNCTION, input.account_);
    return kAccountTooLong;
  }
  AccountRecord player = account_of(input);
  UicCheckReq& request = begin_check_request({.account = player,
                                              .seq = seq,
                                              .request_id = input.req_id_,
                                              .scene_id = input.msg_scene_,
                                              .role_level = input.role_level_,
                                              .role_name = input.role_name_});
  UicCommHead& head = request.comm_head_;
  // A role name that can't be converted is only counted, and the request still goes out. A text
  // that can't be converted ends the call below.
  if (head.check_type_ == kRoleNameNotConverted) count(KytSdkStatId::kRoleNameNotConverted);
  // Must follow begin_check_request(), which asks for an answer each time.
  if (input.door_level_ == kReportOnlyDoorLevel) head.rsp_type_ = kNoAnswerAwaited;
  complete_sender(input, &request.user_data_.send_account_);
  const TextEncoding encoding = game_encoding();
  if (const int32_t result = add_text(input, encoding, &request.busi_data_); result != 0) {
    SDK_LOG_LIMITED(kLogError, "gen src req busi data fail:%d", result);
    return kTextNotConverted;
  }
  // The game gives the length in units of its encoding: 10 units of two bytes are 20 bytes. The
  // limit keeps the read inside reserve_buf_.
  const size_t extra_size =
      std::min<size_t>(input.reserve_buf_len_ * unit_size(encoding), sizeof(input.reserve_buf_));
  // The conversion may make the extra data longer. It is cut to the size of reserve_buf_, which is
  // the limit for a game in UTF-8.
  const auto extra_data = std::span(request.other_data_.other_).first<sizeof(input.reserve_buf_)>();
  // The result isn't looked at, so extra data that can't be converted doesn't hold back the text.
  game_text_to_utf8(encoding, {input.reserve_buf_, extra_size}, extra_data);

  // The frame names the player without channel and role, which are in the request.
  player.channel_id_ = 0;
  // The sender and the callback package were filled before this, so they keep the real channel and
  // role. Clearing these any earlier would lose them there too.
  player.role_id_ = 0;
  SDK_LOG_PLAYER(kLogDebug, player, "send to src check.req: reqeust_id:%s, scene_id:%u",
                 input.req_id_, input.msg_scene_);
  const int32_t result = KytSdkCommSvc::send_pkg_to_backend(
      commands::kTextRequest, &player, request, kCheckService, {kBusiProxy, 0});
  // Billed whether or not the sending worked, with the result of it. The caller learns only
  // kNotSent, so the exact code is found in the log and the bill.
  uic_bill_send_src(request, input, seq, result, player);
  if (result != 0) SDK_LOG_LIMITED(kLogError, "send to ipc fail:%d", result);
  return result == 0 ? 0 : kNotSent;
}

int32_t handle_chat_user_input_src_rsp(const Comm_App_Frame& frame, const BackendVerdicts& verdicts,
                                       UicUserInputInfoMgr* pending) {
  // With a type of its own, thread_own() shares this record with no other code.
  struct TextReply : UicCheckBatchRsp {};
  UicCheckBatchRsp& reply = QOL_LIB::thread_own<TextReply>();
  // After a failed decode the record can't be relied on, so this bill gets no reply, unlike the
  // ones below.
  if (const int32_t result = frame.appdata_decode(reply); result != 0) {
    SDK_LOG_LIMITED(kLogError, "appdata_decode failed, ret %d", result);
    uic_bill_before_callback({TextOutcome::kUnreadable, "decode rsp failed"});
    return TextOutcome::kUnreadable;
  }
  // Without the package nobody can tell which input the reply belongs to, so the game gets no
  // verdict from here.
  const auto package = src_pkg_callback_unpack(reply.callbackdata_);
  if (!package) {
    SDK_LOG_LIMITED(kLogError, "decode callback data  failed, ret %d,callback:%s", -1,
                    reply.callbackdata_);
    uic_bill_before_callback({.result = TextOutcome::kUnreadable,
                              .status = "decode src callback failed",
                              .reply = &reply});
    return TextOutcome::kUnreadable;
  }

  // Null if no input waits for this reply any longer, for example after a timeout. The late reply
  // is then counted and billed, but not given to the game.
  const UicUserInputInfoMgr::Input input = pending->take(*package);
  if (!input) {
    SDK_LOG_LIMITED(kLogError, "can not found node, timeout:account:%s, req:%s", package->account_,
                    reply.request_id_);
    count(KytSdkStatId::kTextRepliesLate);
    uic_bill_before_callback({.result = TextOutcome::kNobodyWaits,
                              .status = "not find node",
                              .reply = &reply,
                              .package = &*package});
    SDK_LOG_BARE_LIMITED(kLogError,
                         "[" SDK_FUNCTION_FORMAT
                         "], user_input_mgr_.on_recv_check_src_result failed, ret %d",
                         SDK_FUNCTION, TextOutcome::kNobodyWaits);
    return TextOutcome::kNobodyWaits;
  }
  // Returns 0 from here on, even if the reply judged nothing and the local engine had to answer.
  verdicts.on_recv_check_src_result(reply, *package, input.get());
  return 0;
}

}  // namespace kyt_sdk_impl::SrcCheckHandler
