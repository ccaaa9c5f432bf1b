// KytSdkDataTransPlugin sends a block of the game's data to a business service behind the backend,
// which doesn't answer. No function of the library's interface leads here: see
// interface/features/reports/data_transfer.h.
#pragma once

#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"

namespace kyt_sdk_impl {

struct DataTransMsg {
  static constexpr uint32_t kForwardData = 1;  // the only kind of message

  uint32_t msg_id;
  const AccountRecord& account;
  std::span<const uint8_t> data;  // at most 10240 bytes
};

class KytSdkDataTransPlugin final
    : public FeaturePlugin<KytSdkDataTransPlugin, KytSdkPluginId::kDataTrans, DataTransMsg> {
  friend FeaturePlugin;
  KytSdkDataTransPlugin();

  int32_t from_game(DataTransMsg& message) override;
};

}  // namespace kyt_sdk_impl
