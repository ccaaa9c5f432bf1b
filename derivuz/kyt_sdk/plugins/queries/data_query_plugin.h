// KytSdkDataQueryPlugin asks the backend's query service about a player. The callback of its
// activation gets each answer as a KytSdkQueryUserDataResult.
//
// Nothing is remembered in between: an answer names its player and its kind of question. So threads
// that ask, and the one that brings the answers, need know nothing of each other.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "include/kyt_sdk/data_query.h"

namespace kyt_sdk_impl {

class KytSdkDataQueryPlugin final
    : public FeaturePlugin<KytSdkDataQueryPlugin, KytSdkPluginId::kDataQuery,
                           const DataQueryRequest> {
  friend FeaturePlugin;
  KytSdkDataQueryPlugin();

  int32_t from_game(const DataQueryRequest& question) override;
  int32_t from_backend(const Comm_App_Frame& frame, const AccountRecord& account) override;

  int32_t proc_data_query_result(const Comm_App_Frame& frame, const AccountRecord& account);
};

}  // namespace kyt_sdk_impl
