// A piece of a longer message from a PC client. Each piece is sent to the backend as soon as it
// comes, and the backend joins them. The data of a piece begin with the channel's transfer head.
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/anti_data_request.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/network_error_notice.h"
#include "derivuz/kyt_sdk/protocol/channel/client_packages.ksb.h"

namespace kyt_sdk_impl {
namespace {

// If the package says that the player's protection module has just started, and this server has
// lost the backend, tells the module so. It does that once for a packet: otherwise, a client that
// fills its packets with such packages would take the room in which other clients' notices wait.
void notify_server_error_when_recv_holmire_init(const AccountRecord& account,
                                                std::span<const uint8_t> package,
                                                PackageCounts& counts) {
  GameChannelPkgHead head;
  int32_t result = head.unpack_from_buffer(package.data(), package.size(), nullptr);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to unpack game channel pkg head, ret : %d",
                           result);
    return;
  }
  SDK_LOG_PLAYER(kLogDebug, account, "recv pc game channel head cmd=%u", head.cmd_);
  if (head.cmd_ != kModuleStarted || ++counts.module_starts > 1) return;
  result = notify_gamesvr_network_error_if_need(account);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to notify gamesvr network error, ret: %d",
                           result);
  }
}

}  // namespace

int32_t proc_trans_pc_data(SpecialPackage& package) {
  const AccountRecord& account = package.context.account;
  PcDataPieceHead piece;
  std::span<const uint8_t> data;
  int32_t result = piece.unpack(package.body);
  if (result == 0)
    result = take_bytes(package.body, piece.data_len_, sizeof(PcDataPiece::data_), &data);
  if (result != 0) return package.refuse(result);
  SDK_LOG_PLAYER(kLogDebug, account,
                 "recv pc busi data, crc=%u, total_num=%u, piece_index=%u, piece_len=%u, "
                 "data_len=%u",
                 piece.crc_, piece.total_num_, piece.piece_index_, piece.piece_len_,
                 piece.data_len_);
  if (data.size() < sizeof(CSChannelTransHead)) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "recv invlaid pc anti data len=%u", piece.data_len_);
    return kBadArgument;
  }
  notify_server_error_when_recv_holmire_init(account, data.subspan(sizeof(CSChannelTransHead)),
                                             package.counts);
  return send_channel_data_to_server(account, data, TransferHead::kPresent);
}

}  // namespace kyt_sdk_impl
