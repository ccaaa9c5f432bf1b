// All plugins. They are made when the library is loaded, and never destroyed, as threads of the
// game may call them until the process ends. A new plugin needs a line here.

#include <vector>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/framework/life/life.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/proto_proc_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"
#include "derivuz/kyt_sdk/plugins/by_module/light_feature_plugin.h"
#include "derivuz/kyt_sdk/plugins/by_module/pbc_plugin.h"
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
#include "derivuz/kyt_sdk/uic/uic_plugin.h"

namespace kyt_sdk_impl {
namespace {

class AllPlugins {
 public:
  // Runs when the process ends.
  ~AllPlugins() {
    // This returns false if a callback of the game still runs, which may use a plugin, and in a
    // child that the game has forked.
    if (!KytSdkFramework::release_at_exit()) return;
    for (IKytSdkPlugin* plugin : plugins_) finish(*plugin);
  }

 private:
  static void finish(IKytSdkPlugin& plugin) {
    const int id = static_cast<int>(plugin.id());
    if (const int32_t result = guarded([&] { return plugin.finish(); }, -1); result != 0) {
      SDK_LOG(kLogError, "plugin %d finish failed, ret: %d", id, result);
    } else {
      SDK_LOG(kLogInfo, "plugin %d finish success", id);
    }
  }

  const std::vector<IKytSdkPlugin*> plugins_ = {
      &KytSdkChannelPlugin::instance(),
      &KytSdkUserControlPlugin::instance(),
      &KytSdkProtoProcPlugin::instance(),
      &KytSdkUicPlugin::instance(),
      &KytSdkPbcPlugin::instance(),
      &KytSdkLightFeaturePlugin::instance(),
      &KytSdkDataQueryPlugin::instance(),
      &KytSdkDataTransPlugin::instance(),
      &KytSdkWlaxPlugin::instance(),
      &KytSdkDirectTransPlugin::instance(),
      &KytSdkUidcPlugin::instance(),
      &KytSdkSCPlugin::instance(),
      &KytSdkUicPictureCheckPlugin::instance(),
      &SafemodePlugin::instance(),
      &SecoptVerifyPlugin::instance(),
      &KytSdkGameSessionPlugin::instance(),
      &KytSdkTicketPlugin::instance(),
  };
};

const AllPlugins all_plugins;

}  // namespace
}  // namespace kyt_sdk_impl
