#include "derivuz/kyt_sdk/uic/backend/src_multi_text_handler.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/version_info.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/backend/request_id.h"
#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"
#include "derivuz/kyt_sdk/uic/bill/multi_text_bill.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"

namespace kyt_sdk_impl::SrcMultiTextHandler {
namespace {

constexpr uint32_t kAnswerAwaited = 3;
constexpr uint32_t kSeveralTexts = 6;

void fill_head(const KytSdkUicInputInfo& input, const std::string& req_id,
               sec_pb_proto::SdkEntrySrcCommHeadV5* head) {
  head->set_app_id_(input.account_.game_id_);
  head->set_sdk_version_(KytSdkFrameworkHelper::get_sdk_version());
  head->set_busi_name_("comm_kyt_sdk");
  head->set_rsp_type_(kAnswerAwaited);
  head->set_event_time_(get_event_time());
  head->set_request_id_(req_id);
  head->set_interf_type_(kSeveralTexts);
}

void fill_sender(const KytSdkUicInputInfo& input, sec_pb_proto::SdkUicAccountV5* sender) {
  const AccountRecord& account = input.account_;
  sender->set_account_type_(account.account_id_.account_type_);
  sender->set_account_(account.account_id_.account_);
  sender->set_plat_id_(account.plat_id_);
  sender->set_area_id_(input.area_id_);
  sender->set_world_id_(account.world_id_);
  sender->set_channel_id_(account.channel_id_);
  sender->set_role_id_(account.role_id_);
  sender->set_role_name_(input.role_name_);
  sender->set_role_level_(input.role_level_);
  sender->set_client_version_(KytSdkFrameworkHelper::get_sdk_version());
  sender->set_svr_ip_(KytSdkFrameworkHelper::get_os_type_name());
  sender->set_role_pic_url_(input.head_pic_url_);
}

void fill_texts(const std::vector<UicBatchTextItem>& texts,
                sec_pb_proto::SdkUicBatchMultiTextV5* data) {
  data->set_text_code_(KytSdkFramework::get_uic_user_input_code());
  for (const UicBatchTextItem& text : texts) {
    sec_pb_proto::SdkUicMultiTextV5* item = data->add_multi_data_();
    item->set_text_(text.text_.c_str());
    item->set_title_(text.title_.c_str());
    item->set_introduction_(text.introduction_.c_str());
    item->set_scene_id_(text.scene_id_);
    item->set_language_(text.language_);
    item->set_extra_data_(text.extra_data_.c_str());
  }
}

}  // namespace

int32_t handle_multi_text_input_src(const KytSdkUicInputInfo& input, const UicInputTicket& ticket) {
  const std::vector<UicBatchTextItem> texts = copy_multi_text(input);
  if (texts.empty()) {
    SDK_LOG_LIMITED(kLogError, "invalid args, multext_cnt_=0");
    return -1;
  }
  sec_pb_proto::SdkUicBatchMultiTextReqV5 request;
  fill_head(input, ticket.req_id, request.mutable_comm_head_());
  fill_sender(input, request.mutable_account_()->mutable_send_account_());
  fill_texts(texts, request.mutable_busi_data_());
  request.mutable_other_data_()->set_callback_data_(src_pkg_callback_pack(ticket.package));

  SDK_LOG_PLAYER(kLogDebug, input.account_,
                 "send to src check.req: reqeust_id:%s, multi_data_size:%zu", ticket.req_id.c_str(),
                 texts.size());
  const int32_t result = KytSdkCommSvc::send_pkg_to_backend(kRequestCommand, &input.account_,
                                                            request, kCheckService, kBusinessProxy);
  uic_bill_send_multi_text(request, ticket.package.seq_, result, input.account_);
  if (result != 0) SDK_LOG_LIMITED(kLogError, "send to send_pkg_to_backend fail:%d", result);
  return result == 0 ? 0 : -6;
}

namespace {

// What is refused here gets a local verdict when its time is over.
int32_t refuse_reply(const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply) {
  if (reply.batch_result__size() > static_cast<int>(kMostTexts)) {
    SDK_LOG_LIMITED(kLogError, "src_return_multi_size_err, request_id_=%s, batch_result_size_=%d",
                    reply.request_id_().c_str(), reply.batch_result__size());
    return 7;
  }
  if (reply.err_code_() != 0 && !KytSdkFramework::if_return_backend_error()) {
    SDK_LOG_LIMITED(kLogError, "src_return_err, err_code_=%u, err_msg_=%s, request_id_=%s",
                    reply.err_code_(), reply.err_msg_().c_str(), reply.request_id_().c_str());
    return 6;
  }
  return 0;
}

int32_t give_verdict(const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply,
                     const SrcPkgCallback& package, const UicCallbackExecutor& executor,
                     UicUserInputInfoMgr* pending) {
  if (const int32_t result = refuse_reply(reply); result != 0) return result;
  const UicUserInputInfoMgr::Input input = pending->take(package);
  if (!input) {
    SDK_LOG_LIMITED(kLogInfo, "can not found node, timeout:account:%s, req:%s",
                    package.account_.c_str(), reply.request_id_().c_str());
    count(KytSdkStatId::kMultiTextRepliesLate);
    return 2;
  }
  on_recv_check_src_multi_test_result(reply, package, executor, *input);
  return 0;
}

}  // namespace

int32_t handle_multi_text_input_src_rsp(const Comm_App_Frame& frame,
                                        const UicCallbackExecutor& executor,
                                        UicUserInputInfoMgr* pending) {
  sec_pb_proto::SdkUicBatchMultiTextResponseV5 reply;
  if (const int32_t result = frame.appdata_decode(reply); result != 0) {
    SDK_LOG_LIMITED(kLogError, "appdata_decode failed, ret %d", result);
    uic_bill_multi_text_before_callback(
        {MultiTextOutcome::kUnreadable, "decode multi_text_rsp failed"});
    return 5;
  }
  const auto package = src_pkg_callback_unpack(reply.callback_data_());
  if (!package) {
    uic_bill_multi_text_before_callback({.result = MultiTextOutcome::kUnreadable,
                                         .status = "decode src callback failed",
                                         .reply = &reply});
    return 5;
  }
  const int32_t result = give_verdict(reply, *package, executor, pending);
  if (result != 0) {
    uic_bill_multi_text_before_callback({.result = result,
                                         .status = "proc batch_multi_text_rsp error",
                                         .reply = &reply,
                                         .package = &*package});
  }
  return result;
}

}  // namespace kyt_sdk_impl::SrcMultiTextHandler
