/*
 * Passes anti-cheat data both ways: client packets from the game go to proc_recv_anti_data, and
 * data from the backend go to the client through to_clients_. from_game returns the result to its
 * caller, while from_backend returns 0 on every path and reports how the forwarding went in an
 * ack. Either way, data may be dropped depending on the account's platform, which is counted and
 * answered with 0. The keys for enciphered packages are loaded in init and again in update_conf.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/proto_proc_plugin.h"

#include <cinttypes>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/antibot_crypter.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/client_packet.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/sink.ksb.h"

namespace kyt_sdk_impl {
namespace {

constexpr int32_t kNothingGiven = 1;

// The text goes into the ack beside the number, so results that share the default text can still
// be told apart by err_code_.
const char* describe(int32_t result) {
  switch (result) {
    case 0:
      return "success";
    case kBodyInvalid:
      return "forward_pkg unpack fail";
    case kClientNotReached:
      return "call send_data_to_client fail";
    default:
      return "unknown error";
  }
}

// Tells the backend's sender what became of its data.
void on_ack_forward_data_to_client(const Comm_App_Frame& frame, const AccountRecord& account,
                                   int32_t result) {
  DataToClientAck ack;
  ack.construct();
  ack.err_code_ = result;
  QOL_LIB::bounded_strcpy(ack.err_msg_, describe(result));
  ack.time_ms_ = QOL_OS::gettimeofday().to_msec();
  // The frame's own sender and transaction id are used again, so the ack goes back to the service
  // that sent the data and can be matched with its request.
  const int32_t sent = KytSdkCommSvc::send_pkg_to_backend(commands::kDataToClientAck, &account, ack,
                                                          frame.send_service_, {kDataProxy, 0},
                                                          frame.transaction_id_);
  // An ack that can't be sent is logged and not tried again, and from_backend doesn't learn of it.
  if (sent != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to send data_to_client ack, ret: %d", sent);
    return;
  }
  SDK_LOG_PLAYER(kLogDebug, account,
                 "succ to send data_to_client ack, err_code=%d, err_msg=%s, time_ms=%" PRIu64,
                 result, describe(result), uint64_t{ack.time_ms_});
}

}  // namespace

KytSdkProtoProcPlugin::KytSdkProtoProcPlugin()
    : FeaturePlugin({.not_inited = kPluginNotInited,
                     .no_message = kBadArgument,
                     .no_message_text = "notify_data is NULL"}) {}

int32_t KytSdkProtoProcPlugin::init(void* argument) {
  // A repeated init counts as a success and leaves the keys as they are. update_conf loads them
  // anew without this check.
  if (is_inited()) {
    SDK_LOG(kLogInfo, "proto proc plugin is already inited");
    return 0;
  }
  AntibotCrypter::load_keys();
  return FeaturePlugin::init(argument);
}

int32_t KytSdkProtoProcPlugin::update_conf() {
  AntibotCrypter::load_keys();
  return 0;
}

int32_t KytSdkProtoProcPlugin::from_game(const AntiDataMsg& packet) {
  if (packet.msg_id != AntiDataMsg::kAntiData) {
    SDK_LOG(kLogError, "unknown pkg, msg id: %d", packet.msg_id);
    return kClientPacketUnknown;
  }
  // This must come before the drop check, which reads the platform from the account.
  if (!packet.account || !packet.data) {
    SDK_LOG(kLogError, "recv data is NULL");
    return kNothingGiven;
  }
  // The caller gets 0 for a dropped packet too, so the counter and the debug line are what tells
  // it from a handled one.
  if (KytSdkFramework::is_drop_mmog_data_from_hopvex(packet.account->plat_id_)) {
    count(KytSdkStatId::kClientPacketsDropped);
    SDK_LOG(kLogDebug, "drop_mmog_data_from_hopvex, game_id=%u, msg_id=%d",
            KytSdkFramework::get_game_id(), packet.msg_id);
    return 0;
  }
  return proc_recv_anti_data({*packet.account, *packet.settings}, {packet.data, packet.data_len});
}

int32_t KytSdkProtoProcPlugin::from_backend(const Comm_App_Frame& frame,
                                            const AccountRecord& account) {
  const uint32_t command = frame.frame_command_;
  if (KytSdkFramework::if_the_interface_closed(kInterfaceAntiData)) return 0;
  if (KytSdkFramework::is_drop_mmog_data_from_hopvex(account.plat_id_)) {
    count(KytSdkStatId::kDataForClientDropped);
    SDK_LOG(kLogDebug, "drop_mmog_data_from_hopvex, game_id=%u, cmd=%u", account.game_id_, command);
    return 0;
  }
  // A frame that is turned away here or by the checks above gets no ack, since no forwarding was
  // tried.
  if (command != commands::kDataForClient && command != commands::kMoreDataForClient) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "invalid cmd: %u", command);
    return 0;
  }
  const int32_t result = to_clients_.forward_data_to_client(frame, account);
  if (result != 0)
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to forward data to client, ret: %d", result);
  // The ack is sent after a failure as well. If forwarding returns kBodyInvalid, for example, the
  // ack carries that code and the text "forward_pkg unpack fail".
  on_ack_forward_data_to_client(frame, account, result);
  return 0;
}

}  // namespace kyt_sdk_impl
