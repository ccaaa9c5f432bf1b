#include "derivuz/kyt_sdk/plugins/reports/direct_trans_plugin.h"

#include <span>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/heads.ksb.h"

namespace kyt_sdk_impl {
namespace {

// A game may use these commands of its channel for data of its own.
constexpr uint32_t kFirstMsgId = 0x01390001;
constexpr uint32_t kLastMsgId = 0x0139FFFE;

// Two heads stand in front of the data: first the request's, then that of the package.
using Heads = uint8_t[sizeof(RecvDataFromSdkHead) + sizeof(GameChannelPkgHead)];

int32_t pack_heads(uint32_t msg_id, uint16_t data_length, std::span<uint8_t> heads) {
  RecvDataFromSdkHead request{};
  request.to_busi_id_ = 1;
  request.from_busi_id_ = 1;
  request.data_len_ = sizeof(GameChannelPkgHead) + data_length;
  GameChannelPkgHead channel{};
  channel.pkg_len_ = data_length;  // without the head: the service for these packages expects it so
  channel.cmd_ = msg_id;

  size_t used = 0;
  const int32_t result = request.pack_to_buffer(heads.data(), heads.size(), &used);
  if (result != 0) return result;
  return channel.pack_to_buffer(heads.data() + used, heads.size() - used, &used);
}

}  // namespace

KytSdkDirectTransPlugin::KytSdkDirectTransPlugin()
    : FeaturePlugin({kTransferNotInited, kTransferInvalid}) {}

int32_t KytSdkDirectTransPlugin::from_game(const DirectTransMsg& message) {
  if (message.msg_id < kFirstMsgId || message.msg_id > kLastMsgId) {
    SDK_LOG_LIMITED(kLogError, "invalid msg id: %u", message.msg_id);
    return kTransferInvalid;
  }
  const std::span data(message.anti_data_, size_t{message.anti_data_len_});
  constexpr size_t kRoom = sizeof(RecvDataFromSdkReq::data_);
  if (data.size() > kRoom - sizeof(GameChannelPkgHead)) {
    SDK_LOG_LIMITED(kLogError, "buff not enough, sizeof(sdk_pkg_.data_)=%zu < %zu(expected size)",
                    kRoom, sizeof(GameChannelPkgHead) + data.size());
    return kTransferTooLong;
  }
  const AccountRecord account = KytSdkAccountAdapter::from_public(message.account);
  Heads heads;
  if (const int32_t result = pack_heads(message.msg_id, data.size(), heads); result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "game_channel_head pack error, ret=%d", result);
    return kTransferHeadNotPacked;
  }
  if (KytSdkCommSvc::send_pkg_to_data_proxy(commands::kDirectTrans, &account, {heads, data}) != 0) {
    count(KytSdkStatId::kDirectTransfersFailed);
    return kTransferNotSent;
  }
  SDK_LOG_PLAYER(kLogDebug, account,
                 "succ send direct trans data info, direct_trans_info->anti_data_len_=%zu",
                 data.size());
  count(KytSdkStatId::kDirectTransfers);
  return 0;
}

}  // namespace kyt_sdk_impl
