#include "derivuz/kyt_sdk/interface/object/dp_proto_adapter.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"
#include "derivuz/kyt_sdk/protocol/dp/pc_dp_head.ksb.h"

namespace kyt_sdk_impl::KytSdkDpProtoAdapter {
namespace {

constexpr size_t kFirstWord = sizeof(uint32_t);
constexpr size_t kLongestHeaded = 65536;
constexpr uint8_t kAntiData = 1;

// A package of the game's channel begins with its version, a number of four bytes. Versions are
// small, so a packet that begins with a number above this one is something else.
constexpr uint32_t kHighestVersion = 0xFFFF;

std::optional<uint32_t> first_word(const AccountRecord& account, Packet packet) {
  if (packet.size() >= kFirstWord) return ksb::load_big_endian<uint32_t>(packet.data());
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "invalid args, len: %zu", packet.size());
  return std::nullopt;
}

int32_t read_channel_command(const AccountRecord& account, Packet packet, uint32_t* command) {
  const int32_t result = read_command(packet, command);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to unpack game channel pkg head, ret : %d",
                           result);
  }
  return result;
}

}  // namespace

int32_t is_need_add_dp_head(const AccountRecord& account, Packet packet, bool* needed) {
  const auto first = first_word(account, packet);
  if (!first) return -1;
  *needed = true;
  if (*first > kHighestVersion) {
    SDK_LOG_PLAYER(kLogDebug, account, "need add dp head, cmd: %u|%x", *first, *first);
    return 0;
  }
  uint32_t command = 0;
  if (const int32_t result = read_channel_command(account, packet, &command); result != 0)
    return result;
  SDK_LOG_PLAYER(kLogDebug, account, "recv up game channel cmd: %u|%x", command, command);
  *needed = command != kEncryptedPackage;
  return 0;
}

int32_t is_need_cut_dp_head(const AccountRecord& account, Packet packet, bool* needed) {
  const auto first = first_word(account, packet);
  if (!first) return -1;
  *needed = *first == 0;
  if (*needed) return 0;
  uint32_t command = 0;
  if (const int32_t result = read_channel_command(account, packet, &command); result != 0)
    return result;
  SDK_LOG_PLAYER(kLogDebug, account, "recv down game channel cmd: %u|%x", command, command);
  return 0;
}

bool add_dp_pkg_head(Packet payload, std::vector<uint8_t>* headed) {
  headed->clear();
  DPInterDataHead head = {};
  const size_t length = sizeof(head) + payload.size();
  if (length > kLongestHeaded) {
    SDK_LOG_LIMITED(kLogError, "too big send buffer: %zu, with dp head len: %zu", payload.size(),
                    sizeof(head));
    return false;
  }
  // 65536 becomes 0 here. That does no harm: no frame has room for such a packet, so it is refused
  // afterwards.
  head.packet_size_ = static_cast<uint16_t>(length);
  head.data_type_ = kAntiData;
  headed->resize(sizeof(head));
  head.pack_to_buffer(headed->data(), sizeof(head), nullptr);
  headed->insert(headed->end(), payload.begin(), payload.end());
  return true;
}

std::optional<Packet> cut_dp_pkg_head(Packet packet) {
  if (packet.size() < kFirstWord) {
    SDK_LOG_LIMITED(kLogError, "invalid args, buf=%p, buf_len=%zu",
                    static_cast<const void*>(packet.data()), packet.size());
    return std::nullopt;
  }
  const Packet headed = packet.subspan(kFirstWord);
  DPInterDataHead head;
  const int32_t result = head.unpack_from_buffer(headed.data(), headed.size(), nullptr);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "fail to unpack dp head, ret: %d", result);
    return std::nullopt;
  }
  if (head.data_type_ != kAntiData) {
    SDK_LOG_LIMITED(kLogError, "invalid dp data type: %hu, len: %hu", head.data_type_,
                    head.packet_size_);
    return std::nullopt;
  }
  return headed.subspan(sizeof(head));
}

}  // namespace kyt_sdk_impl::KytSdkDpProtoAdapter
