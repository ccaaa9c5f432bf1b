#include "derivuz/kyt_sdk/framework/update/download/config_query.h"

#include <cerrno>
#include <iterator>
#include <memory>

#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/json.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/process/process_name.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/connection/request_client.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

constexpr ServicesId kConfigService(5545, 0);
constexpr QOL_Time_Value kTimeout(3);

int32_t init_plov(KytSdkLightPlov* client) {
  SDK_LOG(kLogDebug, "begin to init plov");
  const int32_t result = client->connect_to_data_proxy(kConfigService, kTimeout);
  if (result == kNoProxyAddress) {
    SDK_LOG(kLogError, "fail to random select ip for proxy(%u)", kDataProxy);
  } else if (result != 0) {
    SDK_LOG(kLogError, "connect error, ret: %d", result);
  }
  return result;
}

void set_query_info(ConfigQueryReq* query, const KytSdkLightPlov& client) {
  const QOL_Sockaddr_In local = client.get_local_addr();
  KytSdkSelfSvcInfo::instance().set_local_ip(local.ip());
  const auto& environment = KytSdkEnvironmentControler::instance();

  JsonBuffer text;
  JsonWriter json(text);
  json.StartObject();
  json.Key("IP");
  json.String(local.ip_text().c_str());
  json.Key("cfg_type");
  json.Uint(environment.config_type());
  json.Key("process_name");
  json.String(KytSdkProcessUtility::get_process_base_name().c_str());
  json.EndObject();
  QOL_LIB::bounded_strcpy(query->query_info_, text.GetString());
  SDK_LOG(kLogDebug, "query info %s", query->query_info_);
  query->idc_or_internet_ = static_cast<uint8_t>(environment.network_type());
}

void set_update_cfg_req(ConfigQueryPkg* request, const KytSdkLightPlov& client,
                        const KnownFiles& known) {
  request->construct();
  request->head_.busi_id_ = 1;  // the backend expects this number from the library
  request->head_.game_id_ = KytSdkFramework::get_game_id();
  ConfigQueryReq& query = request->body_.cc_query_cfg_;
  query.construct();
  query.echo_id_ = next_echo_id();
  set_query_info(&query, client);

  for (const auto& [name, id] : known.ids()) {
    if (query.cfg_file_cnt_ == std::size(query.cfg_file_info_)) break;
    CfgFileQueryItem& file = query.cfg_file_info_[query.cfg_file_cnt_++];
    QOL_LIB::bounded_strcpy(file.file_name_, name.c_str());
    QOL_LIB::bounded_strcpy(file.file_id_, id.c_str());
    SDK_LOG(kLogDebug, "send file name: %s, file id: %s", file.file_name_, file.file_id_);
  }
  SDK_LOG(kLogDebug, "send echo id: %u, query info: %s, file cnt: %u", query.echo_id_,
          query.query_info_, query.cfg_file_cnt_);
}

// Sends the request and waits for the response. Returns whether the backend has answered this
// request.
bool exchange(KytSdkLightPlov& client, ConfigQueryPkg& request, ConfigQueryRsp* response) {
  const uint32_t echo_id = request.body_.cc_query_cfg_.echo_id_;
  const FrameHeading heading = {
      .command = commands::kConfigQuery, .uin = echo_id, .app_id = request.head_.game_id_};
  if (const int32_t result = client.send_svc_package(heading, request, kTimeout); result != 0) {
    SDK_LOG(kLogError, "fail to send package, ret: %d", result);
    count(KytSdkStatId::kQueriesNotSent);
    return false;
  }
  if (const int32_t result =
          client.receive_svc_package(commands::kConfigQueryReply, *response, kTimeout);
      result != 0) {
    const int error = errno;
    SDK_LOG_LIMITED(kLogError, "recv pkg error, ret: %d, error: %d|%s", result, error,
                    QOL_OS::error_text(error));
    count(KytSdkStatId::kQueriesUnanswered);
    return false;
  }
  if (response->ret_ != 0) {
    SDK_LOG(kLogError, "fail to get update info, ret: %d", static_cast<int32_t>(response->ret_));
    count(KytSdkStatId::kQueriesRefused);
    return false;
  }
  if (response->echo_id_ != echo_id) {
    SDK_LOG(kLogError, "recv invalid rsp, send id %u, recv id %u", echo_id, response->echo_id_);
    count(KytSdkStatId::kQueryRepliesStale);
    return false;
  }
  return true;
}

}  // namespace

bool check_if_need_update_cfg(const KnownFiles& known, ConfigQueryRsp* response) {
  response->construct();
  KytSdkLightPlov client;
  if (const int32_t result = init_plov(&client); result != 0) {
    SDK_LOG(kLogError, "fail to init plov, ret: %d", result);
    return false;
  }
  const auto request = std::make_unique<ConfigQueryPkg>();
  set_update_cfg_req(request.get(), client, known);
  if (!exchange(client, *request, response)) return false;

  if (response->cfg_file_cnt_ == 0) {
    SDK_LOG(kLogInfo, "do not need to update cfg file");
    return false;
  }
  SDK_LOG(kLogInfo, "some cfg(%u) need to update", response->cfg_file_cnt_);
  return true;
}

}  // namespace kyt_sdk_impl
