// SecoptVerifyPlugin sends the game's requests about sensitive operations to the backend. It hands
// the backend's answers to its callback(), each as a SecoptVerifyAnswer.
//
// It keeps no list of open requests. It writes a bill of each request and of each answer.
#pragma once

#include <cstdint>
#include <string_view>
#include <variant>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "derivuz/kyt_sdk/protocol/dp/verification.ksb.h"

namespace kyt_sdk_impl {

struct SecoptVerifyPluginMsg {
  AccountRecord account;
  std::variant<VerifyMethodReq, ManageUrlReq> body;
};

// The backend gives three kinds of answers, and the game gets all of them in this record. Members
// that an answer doesn't have are empty.
struct SecoptVerifyAnswer {
  enum Kind { kLimitInfo, kVerifyResult, kManageUrl };

  Kind kind;
  const AccountRecord& account;
  uint32_t seq;
  int32_t result = 0;
  std::string_view url = "";    // at most 2047 characters
  std::string_view title = "";  // 1023
  std::string_view tip = "";    // 1023
};

class SecoptVerifyPlugin final
    : public FeaturePlugin<SecoptVerifyPlugin, KytSdkPluginId::kSecoptVerify,
                           SecoptVerifyPluginMsg> {
  friend FeaturePlugin;
  SecoptVerifyPlugin();

  int32_t from_game(SecoptVerifyPluginMsg& request) override;
  int32_t from_backend(const Comm_App_Frame& frame, const AccountRecord& account) override;

  template <class Reply>
  int32_t take(const Comm_App_Frame& frame, const AccountRecord& account);
};

}  // namespace kyt_sdk_impl
