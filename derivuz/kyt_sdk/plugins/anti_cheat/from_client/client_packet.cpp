#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/client_packet.h"

#include "commlib/ksb/runtime/byte_order.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/integrate_check_tool.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/anti_data_request.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"
#include "derivuz/kyt_sdk/protocol/dp/pc_dp_head.ksb.h"

namespace kyt_sdk_impl {
namespace {

using Packet = std::span<const uint8_t>;

constexpr int32_t kPacketFailed = 3;
constexpr size_t kLongestPacket = 0xFFFF;  // a frame has no room for more
constexpr uint8_t kAntiData = 1;           // the only type of dp data that the backend wants

// Returns whether the packet begins with a dp head. That head begins with the packet's size in two
// bytes, and a package of the game's channel with its version in four, which is a small number: so
// only a dp packet has something other than 0 in its first two bytes.
bool is_up_dp_proto_data(Packet packet) {
  if (packet.size() < 4) return false;
  const auto start = ksb::load_big_endian<uint32_t>(packet.data());
  if (start <= 0xFFFF) return false;
  SDK_LOG_LIMITED(kLogDebug, "detect recv dp proto data, cmd: %u", start);
  return true;
}

int32_t proc_pc_anti_proto_data(const AccountRecord& account, Packet packet) {
  const int32_t result = send_anti_data_to_server(account, packet);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to proc anti antibot msg, ret: %d", result);
  return kPacketFailed;
}

int32_t proc_pc_dp_proto_data(const AccountRecord& account, Packet packet) {
  DPInterDataHead head;
  size_t head_length = 0;
  int32_t result = head.unpack_from_buffer(packet.data(), packet.size(), &head_length);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to unpack DPInterDataHead, ret: %d", result);
    return kPacketFailed;
  }
  SDK_LOG_PLAYER(kLogDebug, account, "recv dp data type: %hu", head.data_type_);
  if (head.data_type_ != kAntiData) {
    SDK_LOG_PLAYER(kLogDebug, account, "recv dp data but not supported, type: %hu",
                   head.data_type_);
    return 0;
  }
  result = send_anti_data_to_server(account, packet.subspan(head_length));
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to proc dp antibot msg, ret: %d", result);
  return kPacketFailed;
}

int32_t proc_game_channel_proto_data(const PacketContext& context, Packet packet) {
  // Some packets end here, such as those of a PC checker, and those without a whole head.
  if (!KytSdkIntegrateCheckTool::dump_recv_and_echo_client_if_need(context, packet)) return 0;
  PackageCounts counts;
  const int32_t result = do_proc_game_channel_proto_data(context, packet, counts);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, context.account, "fail to proc game channel msg, ret: %d",
                         result);
  return kPacketFailed;
}

}  // namespace

int32_t proc_recv_anti_data(const PacketContext& context, Packet packet) {
  const AccountRecord& account = context.account;
  if (packet.size() > kLongestPacket) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "recv antibot msg too long. recv_len=%zu",
                           packet.size());
    return kPacketFailed;
  }
  const ChannelConfig& channel = context.settings.channel_config_;
  if (!channel.is_dp_anti_data_merge_) return proc_pc_anti_proto_data(account, packet);
  if (channel.is_detect_up_proto_type_ && is_up_dp_proto_data(packet))
    return proc_pc_dp_proto_data(account, packet);
  return proc_game_channel_proto_data(context, packet);
}

}  // namespace kyt_sdk_impl
