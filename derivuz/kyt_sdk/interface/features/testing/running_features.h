// RunningFeatures starts as much of the library as the features need, without its threads and
// sockets. What they send stays in the send pipe, and the clock stands still until a test calls
// wait().
#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "derivuz/kyt_sdk/framework/proc/server_msg_handler.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/plugins/queries/data_query_plugin.h"
#include "derivuz/kyt_sdk/plugins/queries/uidc_plugin.h"
#include "derivuz/kyt_sdk/plugins/reports/data_trans_plugin.h"
#include "derivuz/kyt_sdk/plugins/reports/direct_trans_plugin.h"
#include "derivuz/kyt_sdk/plugins/reports/game_session_plugin.h"
#include "derivuz/kyt_sdk/plugins/reports/wlax_plugin.h"
#include "derivuz/kyt_sdk/plugins/safe_mode/safemode_plugin.h"
#include "derivuz/kyt_sdk/plugins/safe_mode/secopt_verify_plugin.h"
#include "derivuz/kyt_sdk/plugins/ticket/ticket_plugin.h"
#include "derivuz/kyt_sdk/uic/picture/picture_check_plugin.h"
#include "derivuz/kyt_sdk/uic/self_check_plugin.h"
#include "testing/backend/packed_record.h"
#include "testing/hand_moved_clock.h"

namespace kyt_sdk_impl {

class RunningFeatures {
 public:
  static constexpr uint32_t kGame = 1234;
  static constexpr uint32_t kNow = 1700000000;  // seconds since 1970

  RunningFeatures() {
    // The first call of each instance() registers the plugin.
    KytSdkDataQueryPlugin::instance();
    KytSdkDataTransPlugin::instance();
    KytSdkWlaxPlugin::instance();
    KytSdkDirectTransPlugin::instance();
    KytSdkUidcPlugin::instance();
    KytSdkSCPlugin::instance();
    KytSdkUicPictureCheckPlugin::instance();
    SafemodePlugin::instance();
    SecoptVerifyPlugin::instance();
    KytSdkGameSessionPlugin::instance();
    KytSdkTicketPlugin::instance();
    clock_.set_wall(std::chrono::seconds(kNow));
    KytSdkFramework::set_game_id(kGame);
    KytSdkSelfSvcInfo::instance().set_game_id(kGame);
    KytSdkBusMgr::instance().init();
    KytSdkFramework::set_init_succ(true);
  }

  // Hands the library a frame, as if the backend had sent it. Returns 0 or kPluginServerMsgFailed.
  static int32_t receive(uint32_t command, const std::string& body, const KytSdkAccount& player) {
    const auto frame = Comm_App_Frame::new_frame_with_data(body.size(), body.data());
    frame->fill_framehead(sizeof(Comm_App_Frame) + body.size(), 0, command, 0);
    const AccountRecord account = KytSdkAccountAdapter::from_public(player);
    return proc_recv_frame({frame.get(), &account});
  }

  // Moves the clock, and then calls proc() of all plugins.
  void wait(std::chrono::milliseconds time) {
    clock_.advance(time);
    KytSdkPluginMgr::instance().proc(QOL_OS::get_uptime());
  }

  static void release() {
    KytSdkFramework::set_init_succ(false);
    KytSdkPluginMgr::instance().stop();
  }

 private:
  HandMovedClock clock_;
};

}  // namespace kyt_sdk_impl
