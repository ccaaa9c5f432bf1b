// SafemodePlugin sends the game's requests about safe mode to the backend. It hands the backend's
// notices to its callback(), each as a SafemodeNotice.
//
// It keeps no list of open requests. It writes a bill of each request and of each notice.
#pragma once

#include <cstdint>
#include <variant>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "derivuz/kyt_sdk/protocol/dp/safemode.ksb.h"

namespace kyt_sdk_impl {

// The numbers that the kinds of message have in logs and bills.
enum SafemodeMsgType : uint32_t {
  YUF_SDK_PLUGIN_SAFEMODE_UPDATE = 18,
  YUF_SDK_PLUGIN_SAFEMODE_REQ_VERIFY_URL = 30,
  YUF_SDK_PLUGIN_SAFEMODE_RSP_VERIFY_URL = 31,
  YUF_SDK_PLUGIN_SAFEMODE_RSP_VERIFY_RESULT = 32,
  YUF_SDK_PLUGIN_SAFEMODE_REQ_UPDATE = 33,
};

struct SafemodePluginMsg {
  AccountRecord account;
  std::variant<SafemodeVerifyUrlReq, SafemodeUpdateReq> body;
};

struct SafemodeNotice {
  AccountRecord account;
  std::variant<RspSafemodeStatus, SafemodeVerifyUrlRsp, SafemodeVerifyResultRsp> body;
};

class SafemodePlugin final
    : public FeaturePlugin<SafemodePlugin, KytSdkPluginId::kSafeMode, SafemodePluginMsg> {
  friend FeaturePlugin;
  SafemodePlugin();

  int32_t from_game(SafemodePluginMsg& request) override;
  int32_t from_backend(const Comm_App_Frame& frame, const AccountRecord& account) override;

  template <class Body>
  int32_t hand_on(const Comm_App_Frame& frame, const AccountRecord& account, const char* name);
};

}  // namespace kyt_sdk_impl
