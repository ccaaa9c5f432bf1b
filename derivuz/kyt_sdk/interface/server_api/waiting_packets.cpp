// Packets for clients come on the thread that drives proc, and on a thread of the game while it
// calls the library. Any thread may fetch them.
//
// The pipe is the only thing that these threads share. It gives away only complete packets, and
// each one to a single thread. So a packet that comes during a fetch is in that list or in a later
// one. If two threads fetch at once, each gets some of the packets, in the order in which they
// came. Only the rates in the operator's statistics are not exact then.
#include "derivuz/kyt_sdk/interface/server_api/waiting_packets.h"

#include <atomic>
#include <cstddef>
#include <cstring>
#include <span>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/rate_window.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"

namespace kyt_sdk_impl {
namespace {

constexpr int32_t kPacketDropped = 2;

// A packet in the pipe. The frame is only as long as the packet: the unused rest of `packet.packet`
// isn't in the pipe.
struct KYT_SDK_PACKED Frame {
  uint32_t length;
  YufSdkServerPacket packet;
};

constexpr uint32_t kFrameHead = offsetof(Frame, packet.packet);

void take(const Frame& frame, YufSdkServerPacketList* list) {
  if (frame.length > sizeof(frame) || frame.length != kFrameHead + frame.packet.packet_len) {
    SDK_LOG_LIMITED(kLogError, "invalid anti cheat data, len: %u", frame.length);
    return;
  }
  memcpy(&list->packets[list->packet_cnt++], &frame.packet, frame.length - sizeof(frame.length));
}

// Tells the operator how often the game fetches packets. If it does so too seldom, the pipe fills
// up, and packets are lost.
void count_fetch(uint32_t packets) {
  static RateWindow fetches;
  static std::atomic<uint32_t> packets_in_window{0};
  auto& reporter = KytSdkReporter::instance();
  if (packets > 0) {
    packets_in_window += packets;
    reporter.inc_stat(KytSdkStatId::kPacketsFetched, KytSdkFramework::get_game_id(), 0, packets);
  }
  const auto rate = fetches.count();
  if (!rate) return;
  const uint32_t fetched = packets_in_window.exchange(0);
  SDK_LOG(kLogInfo, "[CheckPoint] get packet frequency: %u, get packet num: %u", rate->per_second(),
          fetched);
  reporter.set_stat(KytSdkStatId::kFetchesPerSecond, KytSdkFramework::get_game_id(), 0,
                    rate->per_second());
}

}  // namespace

int32_t yuf_sdk_server_send_data_to_client(const KytSdkAntiSendDataInfo* packet) {
  if (!packet) return kPacketDropped;
  const AccountRecord account = KytSdkAccountAdapter::from_public(packet->account);
  const uint32_t length = packet->anti_data_len;
  SDK_LOG_PLAYER(kLogDebug, account, "recv data from server, len: %d", length);
  if (length > YUF_SDK_MAX_PACKET_LEN) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "data is too long, len: %u", length);
    return kPacketDropped;
  }
  Frame frame;
  frame.length = kFrameHead + length;
  frame.packet.account = KytSdkAccountAdapter::set_account_u32_types(account);
  frame.packet.packet_len = length;
  memcpy(frame.packet.packet, packet->anti_data, length);
  if (KytSdkBusMgr::instance().push_anticheat_recv_bus(&frame) == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "anti cheat bus is full");
  count(KytSdkStatId::kWaitingPacketsDropped);
  return kPacketDropped;
}

void yuf_sdk_server_get_packet(YufSdkServerPacketList* list) {
  list->packet_cnt = 0;
  const int32_t result = KytSdkBusMgr::instance().drain_anticheat_recv_bus(
      YUF_SDK_MAX_PACKET_CNT, [list](const void* frame) {
        take(*static_cast<const Frame*>(frame), list);
        return true;
      });
  if (result != 0 && result != kReceivePipeEmpty)
    SDK_LOG_LIMITED(kLogError, "fail to pop anti cheat data, ret: %d", result);

  for (const YufSdkServerPacket& packet : std::span(list->packets, list->packet_cnt)) {
    SDK_LOG(kLogDebug, "get data, game_id: %u, account: %s, len: %u", packet.account.game_id,
            packet.account.account, packet.packet_len);
  }
  count_fetch(list->packet_cnt);
}

}  // namespace kyt_sdk_impl
