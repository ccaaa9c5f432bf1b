#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <string>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/version_info.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/backend/request_id.h"
#include "derivuz/kyt_sdk/uic/backend/text_conversion.h"
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"

namespace kyt_sdk_impl::SrcCheckHandler {
namespace {

using QOL_LIB::bounded_strcpy;

constexpr uint32_t kProtocolVersion = 20200101;
constexpr uint32_t kAnswerAwaited = 3;
constexpr uint32_t kNoAnswerAwaited = 1;
constexpr uint32_t kUsualCheck = 1;
constexpr uint32_t kRoleNameNotConverted = 100;
constexpr uint32_t kUtf8 = 1;

constexpr int32_t kNobodyWaits = 2;

void fill_head(const KytSdkUicInputInfo& input, const std::string& req_id, UicCommHead* head) {
  head->app_id_ = input.account_.game_id_;
  head->version_ = kProtocolVersion;
  bounded_strcpy(head->service_name_, "comm_kyt_sdk");
  head->scene_id_ = input.msg_scene_;
  head->rsp_type_ = input.door_level_ == kReportOnlyDoorLevel ? kNoAnswerAwaited : kAnswerAwaited;
  head->check_type_ = kUsualCheck;
  bounded_strcpy(head->event_time_, get_event_time().c_str());
  bounded_strcpy(head->request_id_, req_id.c_str());
}

// -1 when the role's name goes out as it came.
int32_t fill_sender(const KytSdkUicInputInfo& input, UicAccount* sender) {
  const AccountRecord& account = input.account_;
  sender->account_type_ = account.account_id_.account_type_;
  bounded_strcpy(sender->account_, account.account_id_.account_);
  sender->plat_id_ = account.plat_id_;
  sender->area_id_ = input.area_id_;
  sender->world_id_ = account.world_id_;
  sender->channel_id_ = account.channel_id_;
  bounded_strcpy(sender->client_version_, KytSdkFrameworkHelper::get_sdk_version().c_str());
  bounded_strcpy(sender->svr_ip_, KytSdkFrameworkHelper::get_os_type_name().c_str());
  bounded_strcpy(sender->role_id_, std::to_string(account.role_id_).c_str());
  sender->role_level_ = input.role_level_;
  bounded_strcpy(sender->role_pic_url_, input.head_pic_url_);
  if (game_text_to_utf8(get_text_encoding(), input.role_name_, sender->role_name_) == 0) return 0;
  count(KytSdkStatId::kRoleNameNotConverted);
  bounded_strcpy(sender->role_name_, input.role_name_);
  return -1;
}

int32_t fill_text(const KytSdkUicInputInfo& input, UicBusiData* data) {
  data->text_cnt_ = 1;
  UicTextItem& item = data->text_list_[0];
  item.text_code_ = kUtf8;
  item.text_language_ = input.language_;
  snprintf(item.punish_key_, sizeof(item.punish_key_), "door_level_=%u", input.door_level_);
  const int32_t result = game_text_to_utf8(get_text_encoding(), input.msg_, item.text_);
  if (result != 0) count(KytSdkStatId::kTextNotConverted);
  return result;
}

}  // namespace

int32_t handle_chat_user_input_src(const KytSdkUicInputInfo& input, const UicInputTicket& ticket) {
  const char* account = input.account_.account_id_.account_;
  if (strlen(account) >= sizeof(UicAccount::account_)) {
    SDK_LOG_LIMITED(kLogError, "src openid is too long, openid = %s", account);
    return 1;
  }
  const auto request = std::make_unique_for_overwrite<UicCheckReq>();
  request->construct();
  fill_head(input, ticket.req_id, &request->comm_head_);
  if (fill_sender(input, &request->user_data_.send_account_) != 0) {
    request->comm_head_.check_type_ = kRoleNameNotConverted;
  }
  if (const int32_t result = fill_text(input, &request->busi_data_); result != 0) {
    SDK_LOG_LIMITED(kLogError, "gen src req busi data fail:%d", result);
    return 3;
  }
  bounded_strcpy(request->other_data_.callbackdata_, src_pkg_callback_pack(ticket.package).c_str());
  game_text_to_utf8(get_text_encoding(), input.reserve_buf_, request->other_data_.other_);

  AccountRecord player = input.account_;
  player.channel_id_ = 0;
  player.role_id_ = 0;
  SDK_LOG_PLAYER(kLogDebug, player, "send to src check.req: reqeust_id:%s, scene_id:%u",
                 ticket.req_id.c_str(), input.msg_scene_);
  const int32_t result = KytSdkCommSvc::send_pkg_to_backend(kRequestCommand, &player, *request,
                                                            kCheckService, kBusinessProxy);
  uic_bill_send_src(*request, input, ticket.package.seq_, result, player);
  if (result != 0) SDK_LOG_LIMITED(kLogError, "send to ipc fail:%d", result);
  return result == 0 ? 0 : 5;
}

int32_t handle_chat_user_input_src_rsp(const Comm_App_Frame& frame, const UicEngineMgr& engine,
                                       const UicCallbackExecutor& executor,
                                       UicUserInputInfoMgr* pending) {
  const auto reply = std::make_unique_for_overwrite<UicCheckBatchRsp>();
  reply->construct();
  if (const int32_t result = frame.appdata_decode(*reply); result != 0) {
    SDK_LOG_LIMITED(kLogError, "appdata_decode failed, ret %d", result);
    uic_bill_before_callback({TextOutcome::kUnreadable, "decode rsp failed"});
    return 5;
  }
  const auto package = src_pkg_callback_unpack(reply->callbackdata_);
  if (!package) {
    uic_bill_before_callback({.result = TextOutcome::kUnreadable,
                              .status = "decode src callback failed",
                              .reply = reply.get()});
    return 5;
  }

  const UicUserInputInfoMgr::Input input = pending->take(*package);
  if (!input) {
    SDK_LOG_LIMITED(kLogInfo, "can not found node, timeout:account:%s, req:%s",
                    package->account_.c_str(), reply->request_id_);
    count(KytSdkStatId::kTextRepliesLate);
    uic_bill_before_callback({.result = kNobodyWaits,
                              .status = "not find node",
                              .reply = reply.get(),
                              .package = &*package});
    return kNobodyWaits;
  }
  on_recv_check_src_result(*reply, *package, engine, executor, input.get());
  return 0;
}

}  // namespace kyt_sdk_impl::SrcCheckHandler
