// KytSdkDataQueryPlugin asks the backend's query service about a player. Its callback() gets each
// answer as a KytSdkQueryUserDataResult.
//
// The plugin keeps no list of open questions, since an answer names the player and the kind of
// question. So threads that ask share nothing with the thread that brings the answers.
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
