/*
 * Cuts a block of data, puts a channel head and a piece head in front of each part and passes the
 * package to `send`. The heads are filled in once before the loop, which then updates just the
 * index and the lengths.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/pieces_for_pc.h"

#include <algorithm>
#include <cstring>

#include "commlib/qollib/hash/crc.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"
#include "derivuz/kyt_sdk/protocol/channel/client_packages.ksb.h"

namespace kyt_sdk_impl {

int32_t send_pc_game_channel_proto_data(const AccountRecord& account, std::span<const uint8_t> data,
                                        SendToClient send) {
  constexpr size_t kPieceBytes = sizeof(PcDataPiece::data_);
  constexpr size_t kHeads = sizeof(GameChannelPkgHead) + sizeof(PcDataPieceHead);
  // Rounds up: 16384 bytes make 1 piece, 16385 make 2, and no data make 0.
  const size_t count = (data.size() + kPieceBytes - 1) / kPieceBytes;
  // total_num_ has one byte, which limits the data to 255 * 16384 = 4177920 bytes.
  if (count == 0 || count > UINT8_MAX) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "invalid args, data_len=%zu", data.size());
    return kBadArgument;
  }

  GameChannelPkgHead head;
  head.construct();
  head.version_ = 1;
  head.cmd_ = kPcDataPiece;
  PcDataPieceHead piece;
  piece.crc_ = QOL_LIB::checksum(data);
  piece.total_num_ = static_cast<uint8_t>(count);
  // The size of a full piece, also in the last one. data_len_ has the real length.
  piece.piece_len_ = kPieceBytes;
  for (size_t index = 0; index < count; ++index) {
    // For 40000 bytes, the part at index 2 starts at 32768 and has min(16384, 7232) = 7232 bytes.
    const auto part = data.subspan(index * kPieceBytes)
                          .first(std::min(kPieceBytes, data.size() - index * kPieceBytes));
    piece.piece_index_ = static_cast<uint8_t>(index);
    piece.data_len_ = static_cast<uint16_t>(part.size());
    head.pkg_len_ = static_cast<uint16_t>(kHeads + part.size());

    uint8_t package[kHeads + kPieceBytes];
    head.pack_to_buffer(package, sizeof(head), nullptr);
    piece.pack_to_buffer(package + sizeof(head), sizeof(piece), nullptr);
    memcpy(package + kHeads, part.data(), part.size());
    const int32_t result = send(0, account, package, head.pkg_len_);
    if (result != 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account,
                             "fail to send pc game channel data to client, ret: %d", result);
      // Pieces sent before this one aren't taken back, so the client may have a part of the data.
      return result;
    }
    SDK_LOG_PLAYER(kLogTrace, account,
                   "succ send a pc game channel data to client, crc=%u, total_num=%u, "
                   "piece_index=%u, piece_len=%u, data_len=%u",
                   piece.crc_, piece.total_num_, piece.piece_index_, piece.piece_len_,
                   piece.data_len_);
  }
  return 0;
}

}  // namespace kyt_sdk_impl
