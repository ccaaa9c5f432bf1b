/*
 * Fills in what check requests share, in a request that each thread constructs once and then
 * reuses. Values that never change are written at construction; begin_check_request() writes the
 * others anew each time, because those of the previous request are still there. The caller then
 * adds its items and sends the request before its thread begins another.
 */
#include "derivuz/kyt_sdk/uic/backend/check_request.h"

#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/uic/request/field_writer.h"
#include "derivuz/kyt_sdk/uic/request/request_id.h"
#include "derivuz/kyt_sdk/uic/request/src_pkg_callback.h"
#include "derivuz/kyt_sdk/uic/request/text_conversion.h"

namespace kyt_sdk_impl {
namespace {

using QOL_LIB::bounded_strcpy;

constexpr uint32_t kProtocolVersion = 20200101;
constexpr uint32_t kUsualCheck = 1;

// Each thread keeps its request. So what is the same in all requests has to be written only once.
struct KeptRequest {
  KeptRequest() {
    request.construct();
    request.comm_head_.version_ = kProtocolVersion;
    bounded_strcpy(request.comm_head_.service_name_, "comm_kyt_sdk");
  }
  UicCheckReq request;
};

void fill_head(const CheckSubject& subject, UicCommHead* head) {
  head->app_id_ = subject.account.game_id_;
  head->scene_id_ = subject.scene_id;
  head->rsp_type_ = kAnswerAwaited;
  // Has to be set each time: the request before may have left kRoleNameNotConverted here.
  head->check_type_ = kUsualCheck;
  bounded_strcpy(head->event_time_, get_event_time());
  bounded_strcpy(head->request_id_, subject.request_id);
}

void fill_sender(const CheckSubject& subject, UicAccount* sender) {
  const AccountRecord& account = subject.account;
  sender->account_type_ = account.account_id_.account_type_;
  bounded_strcpy(sender->account_, account.account_id_.account_);
  sender->plat_id_ = account.plat_id_;
  sender->world_id_ = account.world_id_;
  sender->channel_id_ = account.channel_id_;
  // The role is a number in the account, but text in the request.
  FieldWriter(sender->role_id_) << account.role_id_;
  sender->role_level_ = subject.role_level;
  // The caller may fill these in afterwards. Without the reset, a request that doesn't would carry
  // the values of an earlier one.
  sender->area_id_ = 0;
  sender->client_version_[0] = sender->svr_ip_[0] = sender->role_pic_url_[0] = '\0';
}

}  // namespace

UicCheckReq& begin_check_request(const CheckSubject& subject) {
  UicCheckReq& request = QOL_LIB::thread_own<KeptRequest>().request;
  UicAccount& sender = request.user_data_.send_account_;
  fill_head(subject, &request.comm_head_);
  fill_sender(subject, &sender);
  // Must come after fill_head(), which would set the check type back to the usual one.
  if (game_text_to_utf8(game_encoding(), subject.role_name, sender.role_name_) != 0) {
    request.comm_head_.check_type_ = kRoleNameNotConverted;
    FieldWriter(sender.role_name_)
        << std::string_view(subject.role_name.data(), subject.role_name.size());
  }
  // Zero counts are enough to drop the earlier items, whose memory stays as it was.
  request.busi_data_.pic_cnt_ = request.busi_data_.text_cnt_ = 0;
  // The reply brings this package back, and its account and number lead to the input that waits.
  src_pkg_callback_pack({subject.account, subject.seq}, request.other_data_.callbackdata_);
  request.other_data_.other_[0] = '\0';
  return request;
}

}  // namespace kyt_sdk_impl
