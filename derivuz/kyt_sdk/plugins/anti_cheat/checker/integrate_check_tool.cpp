#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/integrate_check_tool.h"

#include <algorithm>
#include <cinttypes>
#include <cstring>
#include <memory>
#include <string>

#include "commlib/qollib/hash/crc.h"
#include "commlib/qollib/text/hex_text.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"
#include "derivuz/kyt_sdk/protocol/channel/client_packages.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/qos_log.ksb.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {
namespace {

using Packet = std::span<const uint8_t>;

// The ways to start the library are numbered (get_init_interface_version()). From this number on,
// the reply to a PC client also tells where the server runs. These are the starts of the server
// API, and all starts whose arguments the operator's file has replaced.
constexpr uint32_t kServerApi = 14;

constexpr size_t kMostReplyBytes = 2048;
constexpr int32_t kNoHead = 3;

// Returns the packet's first bytes as hexadecimal digits: as many as fit into a log line with all
// that stands beside them.
std::string first_bytes(Packet packet) {
  constexpr size_t kMost = 1800;
  return QOL_LIB::hex_text(packet.data(), std::min(packet.size(), kMost));
}

void dump_recv_data_from_client(const AccountRecord& account, Packet packet,
                                const GameChannelPkgHead& head) {
  SDK_LOG_PLAYER(kLogInfo, account,
                 "[CheckPoint], recv data from client, KYT0|recv|%u|%u|%s, recv crc=%u", head.seq_,
                 head.pkg_len_, first_bytes(packet).c_str(), QOL_LIB::checksum(packet));
}

void dump_pc_client_echo_report(const AccountRecord& account, Packet packet,
                                const GameChannelPkgHead& head) {
  const auto report = std::make_unique<SdkDownEcho>();
  const Packet body = packet.subspan(sizeof(head));
  const int32_t result = report->unpack_from_buffer(body.data(), body.size(), nullptr);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "[CheckPoint], fail to unpack gamechannel pkg, ret: %d", result);
    return;
  }
  const AccountRecord& client = report->client_account_;
  const Packet echo(report->echo_buf_, report->echo_buf_len_);
  SDK_LOG(kLogInfo,
          "[CheckPoint], recv client echo, account=%.65s, account_type=%u, plat_id=%u, game_id=%u, "
          "seq=%u, crc=%u, buf=%s",
          client.account_id_.account_, client.account_id_.account_type_, client.plat_id_,
          client.game_id_, head.seq_, QOL_LIB::checksum(echo), first_bytes(echo).c_str());
}

int32_t send_back(const AccountRecord& account, Packet packet) {
  return KytSdkCommSvc::send_data_to_client_directly(0, account, packet.data(),
                                                     static_cast<uint16_t>(packet.size()));
}

// Sends the packet back together with the region and the distributor that the game has started
// with.
int32_t send_echo_reply(const AccountRecord& account, Packet packet) {
  const auto body = std::make_unique<SdkEchoRsp>();
  body->construct();
  body->server_account_ = account;
  const Deployment deployment = KytSdkFramework::get_deployment();
  body->server_region_ = deployment.region;
  body->server_distributor_ = deployment.distributor;
  body->echo_buf_len_ = std::min(packet.size(), sizeof(body->echo_buf_));
  memcpy(body->echo_buf_, packet.data(), body->echo_buf_len_);

  uint8_t reply[kMostReplyBytes];
  GameChannelPkgHead head;
  size_t length = 0;
  int32_t result =
      body->pack_to_buffer(reply + sizeof(head), sizeof(reply) - sizeof(head), &length);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to pack report_echo_pkg_, ret: %d", result);
    return result;
  }
  length += sizeof(head);
  head.construct();
  head.version_ = 1;
  head.pkg_len_ = static_cast<uint16_t>(length);
  head.cmd_ = kEchoReply;
  head.pack_to_buffer(reply, sizeof(head), nullptr);
  return send_back(account, {reply, length});
}

int32_t echo_to_mobile(const AccountRecord& account, Packet packet,
                       const GameChannelPkgHead& head) {
  SDK_LOG_PLAYER(kLogDebug, account, "recv mobile anti data, cmd: %u", head.cmd_);
  dump_recv_data_from_client(account, packet, head);
  return send_back(account, packet);
}

int32_t answer_pc(const AccountRecord& account, Packet packet, const GameChannelPkgHead& head) {
  const uint32_t interface_version = KytSdkFramework::get_init_interface_version();
  SDK_LOG_PLAYER(kLogDebug, account, "recv pc anti data, cmd: %u, init_version: %d", head.cmd_,
                 interface_version);
  if (head.cmd_ == kEchoReport) {
    dump_pc_client_echo_report(account, packet, head);
    return 0;
  }
  dump_recv_data_from_client(account, packet, head);
  return interface_version >= kServerApi ? send_echo_reply(account, packet)
                                         : send_back(account, packet);
}

// Logs that the packet isn't sent to the backend. Returns false, for the caller to return.
bool drop(const AccountRecord& account, int32_t result) {
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "need to drop recv data, ret: %d", result);
  return false;
}

}  // namespace

bool dump_recv_and_echo_client_if_need(const PacketContext& context, Packet packet) {
  const AccountRecord& account = context.account;
  uint32_t command = 0;
  if (const int32_t result = read_command(packet, &command); result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to unpack game channel pkg head, ret: %d",
                           result);
    return drop(account, kNoHead);
  }
  const bool asks = command == kEchoRequest;
  const bool reports = command == kEchoReport;
  const bool echo_all = context.settings.access_test_config_.is_echo_anti_data_;
  if (!asks && !reports && !echo_all) return true;  // nearly all packets

  GameChannelPkgHead head;
  head.unpack_from_buffer(packet.data(), packet.size(), nullptr);
  if (KytSdkAccountAdapter::is_mobile_game_client(&account)) {
    const int32_t result = asks || echo_all ? echo_to_mobile(account, packet, head) : 0;
    return result == 0 || drop(account, result);
  }
  return asks || reports ? drop(account, answer_pc(account, packet, head)) : true;
}

void dump_mobile_client_echo_report_if_need(const PacketContext& context, Packet packet) {
  const AccountRecord& account = context.account;
  if (!context.settings.access_test_config_.is_echo_anti_data_) return;
  if (!KytSdkAccountAdapter::is_mobile_game_client(&account)) return;
  QosLogPkg report{};
  if (report.unpack_from_buffer(packet.data(), packet.size(), nullptr) != 0) return;
  const uint32_t command = report.head_.cmd_;
  SDK_LOG_PLAYER(kLogDebug, account, "recv cmd: %u|%4x", command, command);
  if (command != kMobileEchoReport) return;
  const QosLogUpBody& body = report.body_.qos_log_up_.body_;
  SDK_LOG_PLAYER(kLogInfo, account,
                 "[CheckPoint], recv client echo, account=%.64s|recvd crc=%" PRId64,
                 body.char_array_[0], int64_t{body.int_array_[6]});
}

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
