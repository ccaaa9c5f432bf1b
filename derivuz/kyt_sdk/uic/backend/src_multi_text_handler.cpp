/*
 * Asks the backend about several texts of one player in a single protobuf request, and turns the
 * reply into a verdict for the input that waits. The request carries the player and the sequence
 * number as callback data, and the reply has to bring them back, because they are what finds the
 * input again. No state is kept here: the waiting inputs are in `pending`. A reply is decoded,
 * matched to its player and checked for errors before the input is taken out, so a refused one
 * leaves the input to the local check. Replies that give no verdict are billed with the reason.
 */
#include "derivuz/kyt_sdk/uic/backend/src_multi_text_handler.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/version_info.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/backend/check_request.h"
#include "derivuz/kyt_sdk/uic/bill/multi_text_bill.h"
#include "derivuz/kyt_sdk/uic/request/request_id.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"

namespace kyt_sdk_impl::SrcMultiTextHandler {
namespace {

constexpr uint32_t kSeveralTexts = 6;  // what `interf_type_` says

void fill_head(const KytSdkUicInputInfo& input, sec_pb_proto::SdkEntrySrcCommHeadV5* head) {
  head->set_app_id_(input.game_id_);
  head->set_sdk_version_(KytSdkFrameworkHelper::get_sdk_version());
  head->set_busi_name_("comm_kyt_sdk");
  // Set for these requests whatever the door level of the input is.
  head->set_rsp_type_(kAnswerAwaited);
  head->set_event_time_(get_event_time());
  head->set_request_id_(input.req_id_);
  head->set_interf_type_(kSeveralTexts);
}

void fill_sender(const KytSdkUicInputInfo& input, sec_pb_proto::SdkUicAccountV5* sender) {
  sender->set_account_type_(input.account_type_);
  sender->set_account_(input.account_);
  sender->set_plat_id_(input.plat_id_);
  sender->set_area_id_(input.area_id_);
  sender->set_world_id_(input.world_id_);
  sender->set_channel_id_(input.channel_id_);
  sender->set_role_id_(input.role_id_);
  sender->set_role_name_(input.role_name_);
  sender->set_role_level_(input.role_level_);
  sender->set_client_version_(KytSdkFrameworkHelper::get_sdk_version());
  // The backend wants the name of the system here, and no address.
  sender->set_svr_ip_(KytSdkFrameworkHelper::get_os_type_name());
  sender->set_role_pic_url_(input.head_pic_url_);
}

void fill_texts(const std::vector<UicBatchTextItem>& texts,
                sec_pb_proto::SdkUicBatchMultiTextV5* data) {
  // The texts go out as they were copied, with the code of the game's encoding beside them.
  // Nothing is converted here, so the code and the texts have to belong together.
  data->set_text_code_(KytSdkFramework::get_uic_user_input_code());
  // Without this, protobuf would make an item first and then look for room in the array. If there
  // was no memory for that, the item would never be freed.
  data->mutable_multi_data_()->Reserve(static_cast<int>(texts.size()));
  for (const UicBatchTextItem& text : texts) {
    sec_pb_proto::SdkUicMultiTextV5* item = data->add_multi_data_();
    item->set_text_(text.text_.c_str());
    item->set_title_(text.title_.c_str());
    // The field is set even if the text is empty. The backend then sees an empty introduction, not
    // a missing one; title and text are treated alike.
    item->set_introduction_(text.introduction_.c_str());
    item->set_scene_id_(text.scene_id_);
    item->set_language_(text.language_);
    item->set_extra_data_(text.extra_data_.c_str());
  }
}

}  // namespace

// A result of 0 says that the request went out, not that the texts are fine. The verdict comes
// later through handle_multi_text_input_src_rsp, which gets the same `seq` back in the callback
// data.
int32_t handle_multi_text_input_src(const KytSdkUicInputInfo& input, uint32_t seq) {
  // This may hold fewer texts than the game passed: of twelve, ten are taken, and a text of 20000
  // bytes is cut to 14999. What follows has to count `texts`, not the input's own number.
  const std::vector<UicBatchTextItem> texts = copy_multi_text(input);
  if (texts.empty()) {
    SDK_LOG_LIMITED(kLogError, "invalid args, input_info=%p, multext_cnt_=0",
                    static_cast<const void*>(&input));
    return kNoTexts;
  }
  sec_pb_proto::SdkUicBatchMultiTextReqV5 request;
  fill_head(input, request.mutable_comm_head_());
  fill_sender(input, request.mutable_account_()->mutable_send_account_());
  fill_texts(texts, request.mutable_busi_data_());
  const AccountRecord player = account_of(input);
  // Large enough for the longest package. The names, the punctuation and three numbers of ten
  // digits take 85 characters. The account adds at most 63 bytes, which JSON may stretch to six
  // characters each, so 378. With the final NUL that makes 464.
  char package[512];
  src_pkg_callback_pack({player, seq}, package);
  request.mutable_other_data_()->set_callback_data_(package);

  SDK_LOG_PLAYER(kLogDebug, player, "send to src check.req: reqeust_id:%s, multi_data_size:%zu",
                 input.req_id_, texts.size());
  const int32_t result = KytSdkCommSvc::send_pkg_to_backend(
      commands::kMultiTextRequest, &player, request, kCheckService, {kBusiProxy, 0});
  // Billed whether or not the sending worked, with the result beside it. The caller just gets
  // kNotSent, so the exact error is found in the bill and in the log.
  uic_bill_send_multi_text(request, seq, result, player);
  if (result != 0) SDK_LOG_LIMITED(kLogError, "send to send_pkg_to_backend fail:%d", result);
  return result == 0 ? 0 : kNotSent;
}

namespace {

// Returns 0, or why the reply isn't used. Its texts are then checked locally when their time is
// over.
int32_t refuse_reply(const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply) {
  // More results than one request may have texts. Such a reply is refused even if the game wants
  // to see the backend's errors, so this comes first.
  const bool too_many = reply.batch_result__size() > static_cast<int>(kMostTexts);
  // A reply with an error code gets through if the game wants such errors. It then uses up the
  // waiting input like a normal verdict, and no local check follows.
  if (!too_many && (reply.err_code_() == 0 || KytSdkFramework::if_return_backend_error())) return 0;
  SDK_LOG_LIMITED(
      kLogError,
      "%s, err_code_=%u, err_msg_=%s, request_id_=%s, callback_data_=%s, batch_result_size_=%d",
      too_many ? "src_return_multi_size_err" : "src_return_err", reply.err_code_(),
      reply.err_msg_().c_str(), reply.request_id_().c_str(), reply.callback_data_().c_str(),
      reply.batch_result__size());
  return too_many ? MultiTextOutcome::kTooManyResults : MultiTextOutcome::kErrorKeptBack;
}

int32_t give_verdict(const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply,
                     const SrcPkgCallback& package, const BackendVerdicts& verdicts,
                     UicUserInputInfoMgr* pending) {
  // This has to come before take(). An input that was taken out no longer waits, so a reply
  // refused after that would leave the player without a verdict.
  if (const int32_t result = refuse_reply(reply); result != 0) return result;
  // Finds nothing if the waiting time is over or if the callback data names somebody else. Once it
  // is taken, the local check won't judge the input a second time.
  const UicUserInputInfoMgr::Input input = pending->take(package);
  if (!input) {
    SDK_LOG_LIMITED(kLogError, "can not found node, timeout:account:%s, req:%s", package.account_,
                    reply.request_id_().c_str());
    count(KytSdkStatId::kMultiTextRepliesLate);
    return MultiTextOutcome::kNobodyWaits;
  }
  // Fewer results than texts aren't refused above. The input is already taken by then, so the
  // verdict has to be given within this call.
  verdicts.on_recv_check_src_multi_test_result(reply, package, input.get());
  return 0;
}

}  // namespace

int32_t handle_multi_text_input_src_rsp(const Comm_App_Frame& frame,
                                        const BackendVerdicts& verdicts,
                                        UicUserInputInfoMgr* pending) {
  sec_pb_proto::SdkUicBatchMultiTextResponseV5 reply;
  if (const int32_t result = frame.appdata_decode(reply); result != 0) {
    SDK_LOG_LIMITED(kLogError, "appdata_decode failed, ret %d", result);
    // Nothing could be decoded, so the bill gets no reply to draw on, unlike the two further down.
    uic_bill_multi_text_before_callback(
        {MultiTextOutcome::kUnreadable, "decode multi_text_rsp failed"});
    return MultiTextOutcome::kUnreadable;
  }
  // Without this package nobody can tell which input the reply belongs to, so the results are of
  // no use even if they are complete.
  const auto package = src_pkg_callback_unpack(reply.callback_data_());
  if (!package) {
    // The line isn't sent to the backend: its text comes from there, and may have nearly 64 KiB.
    const LocalLogScope local_log;
    SDK_LOG_LIMITED(kLogError, "decode callback_data failed, ret %d, callback:%s", -1,
                    reply.callback_data_().c_str());
    uic_bill_multi_text_before_callback({.result = MultiTextOutcome::kUnreadable,
                                         .status = "decode src callback failed",
                                         .reply = &reply});
    return MultiTextOutcome::kUnreadable;
  }
  const int32_t result = give_verdict(reply, *package, verdicts, pending);
  if (result != 0) {
    SDK_LOG_BARE_LIMITED(
        kLogError, "[" SDK_FUNCTION_FORMAT "], on_recv_check_src_multi_test_result failed, ret %d",
        SDK_FUNCTION, result);
    // The callback data was readable here, so the bill can also name the player. Both pointers
    // lead to locals and hold for this call only.
    uic_bill_multi_text_before_callback({.result = result,
                                         .status = "proc batch_multi_text_rsp error",
                                         .reply = &reply,
                                         .package = &*package});
  }
  return result;
}

}  // namespace kyt_sdk_impl::SrcMultiTextHandler
