// A game's thread puts a request into the table before it sends the request: the thread that drives
// proc may get the reply before the sending has returned. The reply, the time-out and the release
// each try to take the request out of the table, and only the first one gets it. So the game's
// callback is called once for each request, and after a release not at all. A request that a game's
// thread adds during the release may stay in the table, which does no harm.
#include "derivuz/kyt_sdk/plugins/queries/uidc_plugin.h"

#include <algorithm>
#include <cinttypes>
#include <string>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/json.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/player_query.ksb.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint64_t kGetProfile = 1001;
constexpr size_t kMostWaiting = 6151;  // requests at once

// A bill has the same number as the statistic that counts the event.
void write_bill(KytSdkStatId kind, const AccountRecord& account, const char* text, int64_t first,
                int64_t second) {
  KytSdkBillRecorder::record()
      .set_log_type(static_cast<uint32_t>(kind))
      .set_account_record(account)
      .set_game_id(KytSdkFramework::get_game_id())
      .set_text(text)
      .add_int(first)
      .add_int(second)
      .flush();
}

// The profile service reads the reserved bytes as a text, so there must be a NUL, and only zeros
// behind it.
AccountRecord with_reserve_as_text(AccountRecord account) {
  uint8_t* const last = std::end(account.reserve_buf_) - 1;
  std::fill(std::find(account.reserve_buf_, last, 0), last + 1, 0);
  return account;
}

std::string time_out_text(const AccountRecord& account) {
  JsonBuffer text;
  JsonWriter json(text);
  json.StartObject();
  json.Key("err_code");
  json.Uint(408);
  json.Key("err_msg");
  json.String("req timeout");
  json.Key("account");
  json.String(account.account_id_.account_);
  json.EndObject();
  return text.GetString();
}

uint8_t check_category(kytsdk_so::UidcCheckCategoryReq request) {
  const uint32_t proposed = request.check_ret;
  if (!KytSdkFramework::is_uidc_so_in_use()) return static_cast<uint8_t>(proposed);
  constexpr uint32_t kLongestLogged = 255;
  SDK_LOG(kLogInfo,
          "[UidcCheckPoint] dump check_category user profile data: %.*s,data len: %u,"
          "scene id: %u, evil_type: %u, evil_desc: %s, check_ret: %u",
          std::min(uint32_t{request.data_len}, kLongestLogged), request.data, request.data_len,
          request.scene_id, request.evil_type, request.evil_desc, proposed);

  const auto answer = KytSdkSoMgr::proc_client_msg(kUserProfileModule, &request);
  if (!answer) {
    count(KytSdkStatId::kCategoriesWithoutModule);
    SDK_LOG_LIMITED(kLogInfo, "uidc so is updating");
  }
  const auto category = static_cast<uint8_t>(answer.value_or(proposed));
  count(KytSdkStatId::kCategories, category);
  SDK_LOG(kLogInfo,
          "[UidcCheckPoint] check_category proc: %d, ret: %d,error code: 0,check result: %d",
          answer.has_value(), answer.value_or(0), category);
  return category;
}

}  // namespace

KytSdkUidcPlugin& KytSdkUidcPlugin::instance() {
  static auto* const plugin = new KytSdkUidcPlugin;  // threads of the game may call at exit
  return *plugin;
}

int32_t KytSdkUidcPlugin::on_client_msg(void* data) {
  if (!check_inited()) return kPluginNotInited;
  if (!data) {
    SDK_LOG_LIMITED(kLogError, "notify_data is NULL");
    return 1;
  }
  auto& message = *static_cast<UidcPluginMsg*>(data);
  if (auto* const question = std::get_if<CategoryQuestion>(&message)) {
    question->category = check_category(question->request);
    return 0;
  }
  return get_user_profile(std::get<UidcGetUserProfileReq>(message));
}

int32_t KytSdkUidcPlugin::get_user_profile(const UidcGetUserProfileReq& request) {
  count(KytSdkStatId::kProfileRequests);
  const AccountRecord account = KytSdkAccountAdapter::from_public(request.account);
  const auto settings = config()->uidc_config_;
  SDK_LOG_PLAYER(kLogInfo, account, "[UidcCheckPoint] callback data: %p, callback data len: %d",
                 request.callback_data, request.callback_data_len);
  const uint32_t seq =
      pending_.add(account, std::chrono::milliseconds(settings.req_timeout_), kMostWaiting,
                   [&](PendingProfile& entry) {
                     entry.callback_data_.assign(request.callback_data, request.callback_data_len);
                   });
  if (seq == 0) {
    count(KytSdkStatId::kPendingProfilesFull);
    SDK_LOG_LIMITED(kLogError, "GetUserProfileReqHashSet add request to hashmap fail");
    SDK_LOG_LIMITED(kLogError, "add profile req to mgr error,ret: -1");
    return -1;
  }
  SDK_LOG_PLAYER(kLogDebug, account, "recv get user profile req, req_seq: %u, head cmd: %" PRIu64,
                 seq, kGetProfile);

  AppCmdReq question{};
  question.head_.cmd_ = kGetProfile;
  question.head_.seq_id_ = seq;
  const AccountRecord player = with_reserve_as_text(account);
  const ServicesId service(static_cast<uint16_t>(settings.backend_service_), 0);
  const int32_t result = KytSdkCommSvc::send_pkg_to_backend(settings.get_user_profile_cmd_, &player,
                                                            question, service, {kBusiProxy, 0});
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "send get user profile req failed, ret: %d", result);
    return -1;
  }
  write_bill(KytSdkStatId::kProfileRequests, account, "send get user profile req succ", kGetProfile,
             seq);
  return 0;
}

int32_t KytSdkUidcPlugin::on_server_msg(const ServerMsgFrame& message) {
  if (!check_inited()) return kPluginNotInited;
  if (message.frame->frame_command_ != commands::kProfileReply) return 0;
  return on_recv_user_profile(*message.frame, *message.account);
}

int32_t KytSdkUidcPlugin::on_recv_user_profile(const Comm_App_Frame& frame,
                                               const AccountRecord& account) {
  AppCmdRsp reply;
  if (const int32_t result = frame.appdata_decode(reply); result != 0) {
    SDK_LOG_LIMITED(kLogError, "decode response frame error,ret: %d", result);
    return result;
  }
  const uint32_t seq = reply.head_.seq_id_;
  const uint32_t length = reply.body_.data_len_;
  SDK_LOG_PLAYER(kLogDebug, account, "recv user profile data, seq: %u, len: %u", seq, length);
  write_bill(KytSdkStatId::kProfileReplies, account, "recv src user profile data", seq, length);
  count(KytSdkStatId::kProfileReplies);

  SDK_LOG(kLogDebug, "need del profile req, accout: %s, seq: %u", account.account_id_.account_,
          seq);
  const auto request = pending_.take(seq, account.account_id_);
  if (!request) {
    count(KytSdkStatId::kProfileRepliesLate);
    SDK_LOG_LIMITED(kLogError, "can not find node,account: %s, account type: %u, seq: %u",
                    account.account_id_.account_, account.account_id_.account_type_, seq);
    return 0;
  }
  const std::string_view room(reinterpret_cast<const char*>(reply.body_.data_),
                              sizeof(reply.body_.data_));
  tell_game(account, room.substr(0, length), *request);
  return 0;
}

void KytSdkUidcPlugin::proc() {
  if (pending_.size() == 0) return;
  const QOL_Time_Value now = QOL_OS::get_uptime();
  uint32_t expired = 0;
  // A release waits until this pass is over, so the loop ends as soon as one has begun.
  for (; KytSdkFramework::if_init_succ(); ++expired) {
    auto request = pending_.take_due(now);
    if (!request) break;
    const AccountRecord& account = request->account_;
    const std::string text = guarded([&] { return time_out_text(account); }, "");
    // Without memory for the text, the request is put back, and the game is told after another
    // time-out.
    if (text.empty()) return pending_.put_back(std::move(request));
    const std::string_view with_nul(text.c_str(), text.size() + 1);
    tell_game(account, with_nul, *request);
    count(KytSdkStatId::kProfilesTimedOut);
    write_bill(KytSdkStatId::kProfilesTimedOut, account, "get user profile timeout", request->seq_,
               std::ssize(with_nul));
  }
  if (expired > 0) {
    SDK_LOG_LIMITED(kLogInfo, "expire %u req, cur time = %" PRId64, expired,
                    QOL_OS::gettimeofday().to_msec());
  }
}

void KytSdkUidcPlugin::tell_game(const AccountRecord& account, std::string_view data,
                                 const PendingProfile& request) {
  UidcUserProfileResult profile = {.account = KytSdkAccountAdapter::to_public(account),
                                   .data_len = static_cast<uint32_t>(data.size()),
                                   .data = data.data(),
                                   .callback_data_len = request.callback_data_.length,
                                   .callback_data = request.callback_data_.bytes};
  const Callback function = callback();
  const int32_t result = function ? function(&profile) : -1;
  SDK_LOG(kLogDebug, "get user profile callback ret: %d", result);
}

int32_t KytSdkUidcPlugin::stop() {
  pending_.clear();
  return 0;
}

}  // namespace kyt_sdk_impl
