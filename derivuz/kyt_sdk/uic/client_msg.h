// The messages that the text check's plugin takes.
//
//   KytSdkUicInputInfo input = ...;
//   UicClientMsg message = {UicMsgType::kChat, &input};
//   int32_t result = plugin.on_client_msg(&message);
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

enum class UicMsgType : uint32_t {
  kName = 0,       // KytSdkUicNameCheckInfo: answered at once
  kText = 1,       // KytSdkUicInputInfo, as for all below but kReady
  kChat = 2,       // the same as kText
  kCategory = 3,   // the backend says what kind of text it is
  kReady = 4,      // UicPluginReadyInfo: answered at once
  kMultiText = 6,  // up to ten texts at once

  // Checked here for each topic of the configuration. The verdict goes to the callback, or,
  // for the kLocal ones, to the input's result handler before the call returns.
  kIsolated = 7,
  kIsolatedLocal = 8,
  kIsolatedV5Ex = 9,
  kIsolatedV5ExLocal = 10,
  kIsolatedV4 = 11,
  kIsolatedV4Local = 12,
};

struct UicClientMsg {
  UicMsgType type;
  void* record;
};

}  // namespace kyt_sdk_impl
