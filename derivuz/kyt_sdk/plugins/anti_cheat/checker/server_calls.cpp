// All threads of the game come here. A thread holds the lock only while it notes or reads
// something, and not while it sends a report.
//
// So one report can overtake another one; each contains its time. And if a player's echo request
// and the player's departure come at the same moment, the player may stay among the checker's
// accounts. That does little harm: there are 100 of these at most, and each causes only a few
// reports.
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_calls.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <mutex>
#include <new>
#include <optional>
#include <set>
#include <string>

#include "commlib/comm/version.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/process.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/pc_platform.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/process/process_name.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/rate_window.h"
#include "derivuz/kyt_sdk/framework/messages/version_info.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/integrate_check_tool.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_report.h"
#include "derivuz/kyt_sdk/protocol/service/server_info.ksb.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {
namespace {

using QOL_LIB::bounded_strcpy;
using QOL_LIB::thread_own;

constexpr size_t kMostCheckerAccounts = 100;

struct Tool {
  RateWindow fetches;

  std::mutex mutex;  // guards all members below, and is never held while a report is sent
  std::set<std::string, std::less<>> checker_accounts;
  ServerInfClientEnv environment = {};
  struct {
    uint32_t start = static_cast<uint32_t>(QOL_OS::wall_seconds());
    uint32_t end = 0;
    uint32_t per_second = 0;
  } last_fetches;
};

Tool& tool() {
  // The tool is never destroyed, as threads of the game may still call while the process ends. It
  // lies in static memory, since the heap may have none left when the first call comes.
  alignas(Tool) static char place[sizeof(Tool)];
  static Tool* const tool = new (place) Tool;
  return *tool;
}

bool is_on() { return KytSdkFramework::if_send_server_info_to_checker(); }
bool is_pc(const YufSdkAccount& player) { return is_pc_platform(player.plat_id); }

// After the release no callback runs and no message is sent, so there is nothing to report.
bool is_reported(const YufSdkAccount& player) {
  return is_pc(player) && is_on() && KytSdkFramework::if_init_succ();
}

uint32_t checker_account_num() {
  const std::lock_guard guard(tool().mutex);
  return static_cast<uint32_t>(tool().checker_accounts.size());
}

// Counts the report, and returns whether it may be sent. If more than 100 reports a second were
// wanted in the last window (a RateWindow lasts about six seconds), none is sent in the next one.
// Clients can cause thousands of reports within the first window, so each window also has a limit
// of its own.
bool try_send_server_interface_info_to_checker(const YufSdkAccount& player) {
  constexpr uint64_t kMostPerSecond = 100;
  constexpr uint32_t kMostInWindow = 6 * kMostPerSecond;
  static RateWindow reports;
  static std::atomic<uint32_t> in_window{0};
  static std::atomic<bool> flooded{false};
  const auto rate = reports.count();
  if (!rate) return !flooded && in_window++ < kMostInWindow;
  in_window = 0;

  const auto now = static_cast<uint32_t>(QOL_OS::wall_seconds());
  SDK_LOG(kLogDebug, "time: %u|%u, pkg_num: %u", now - rate->seconds, now, rate->count);
  const bool too_many = rate->count > kMostPerSecond * rate->seconds;
  flooded = too_many;
  if (!too_many) return true;
  SDK_LOG(kLogInfo, "too many pkgs need send to checker, %u", rate->count);
  // The backend expects one notice for each account of the checker, all about the same player.
  ServerInfReserved notice = {};
  for (uint32_t left = checker_account_num(); left > 0; --left)
    send_server_interface_info_to_checker(player, ServerInfo::kFlood, notice);
  return false;
}

// Sends a report if it may be sent. `fill` fills its item, which lies in the thread's own memory:
// some items are too large for a game's stack.
template <class Item, class Fill>
void report(const YufSdkAccount& player, ServerInfo type, Fill fill) {
  guarded([&] {
    if (!try_send_server_interface_info_to_checker(player)) return;
    Item& item = thread_own<Item>();
    item.construct();
    fill(item);
    send_server_interface_info_to_checker(player, type, item);
  });
}

void report_fetches(const YufSdkAccount& player, ServerInfo type,
                    std::span<const uint8_t> packet = {}) {
  report<ServerInfFrequencyStat>(player, type, [&](auto& item) {
    item.data_len_ = static_cast<uint32_t>(packet.size());
    std::ranges::copy(packet, item.data_);
    const std::lock_guard guard(tool().mutex);
    item.frequency_stat_start_ = tool().last_fetches.start;
    item.frequency_stat_end_ = tool().last_fetches.end;
    item.frequency_ = tool().last_fetches.per_second;
  });
}

// Returns the packet's command if the packet is exactly one package of the game's channel, with a
// body.
std::optional<uint32_t> command_of_whole_package(const uint8_t* packet, uint32_t length) {
  if (length <= sizeof(GameChannelPkgHead) || length > YUF_SDK_MAX_PACKET_LEN) return std::nullopt;
  if (ksb::load_big_endian<uint16_t>(packet + offsetof(GameChannelPkgHead, pkg_len_)) != length)
    return std::nullopt;
  uint32_t command = 0;
  read_command({packet, length}, &command);
  return command;
}

}  // namespace

void on_yuf_sdk_server_init(uint32_t game_id, Deployment deployment) {
  if (!is_on()) return;
  const std::lock_guard guard(tool().mutex);
  ServerInfClientEnv& environment = tool().environment;
  environment.game_id_ = game_id;
  environment.region_ = deployment.region;
  environment.distributor_ = deployment.distributor;
  bounded_strcpy(environment.sdk_version_, kBuildVersion);
  environment.pid_ = QOL_OS::getpid();
  guarded([&] {
    bounded_strcpy(environment.os_type_, KytSdkFrameworkHelper::get_os_version_info().c_str());
    bounded_strcpy(environment.pname_, KytSdkProcessUtility::get_process_base_name().c_str());
    bounded_strcpy(environment.run_dir_, QOL_OS::getcwd().c_str());
  });
}

void on_yuf_sdk_server_extend_info(const YufSdkServerExtendInfo& info) {
  if (!is_on()) return;
  const std::lock_guard guard(tool().mutex);
  ServerInfClientEnv& environment = tool().environment;
  bounded_strcpy(environment.library_path_, info.library_path);
  bounded_strcpy(environment.sdk_language_, info.dev_language, sizeof(info.dev_language) - 1);
  SDK_LOG(kLogInfo, "library path: %s, dev language: %s", environment.library_path_,
          environment.sdk_language_);
}

void on_yuf_sdk_server_add_player(const YufSdkAccount& player, const char* role_name) {
  if (!is_reported(player)) return;
  report<ServerInfClientEnv>(player, ServerInfo::kEnvironment, [](auto& item) {
    const std::lock_guard guard(tool().mutex);
    item = tool().environment;
    // These may have been unknown when the game started the library.
    item.ip_ = KytSdkSelfSvcInfo::instance().local_ip();
    item.network_ = static_cast<uint8_t>(KytSdkFramework::get_frame_init_network_status());
    item.checker_account_num_ = static_cast<uint32_t>(tool().checker_accounts.size());
  });
  report<ServerInfRoleName>(player, ServerInfo::kRoleName,
                            [&](auto& item) { bounded_strcpy(item.role_name_, role_name); });
}

void on_yuf_sdk_server_keep_alive_player(const YufSdkAccount& player) {
  if (!is_reported(player)) return;
  if (!KytSdkFramework::if_send_all_server_tick_to_checker()) {
    const std::lock_guard guard(tool().mutex);
    if (!tool().checker_accounts.contains(text_in(player.account))) return;
  }
  report_fetches(player, ServerInfo::kFetchFrequency);
  report<ServerInfType2>(player, ServerInfo::kKeptAlive, [](auto&) {});
}

void on_yuf_sdk_server_delete_player(const YufSdkAccount& player) {
  if (!is_reported(player)) return;
  {
    const std::lock_guard guard(tool().mutex);
    auto& accounts = tool().checker_accounts;
    if (const auto found = accounts.find(text_in(player.account)); found != accounts.end())
      accounts.erase(found);
  }
  report<ServerInfType3>(player, ServerInfo::kDeleted, [](auto&) {});
}

void on_yuf_sdk_server_send_packet(const YufSdkAccount& player, const uint8_t* packet,
                                   uint32_t length) {
  const auto command = command_of_whole_package(packet, length);
  if (command && command != kEchoRequest) return;  // nearly all packets end here
  if (!is_reported(player)) return;
  if (command == kEchoRequest) {
    const std::lock_guard guard(tool().mutex);
    auto& accounts = tool().checker_accounts;
    if (accounts.size() < kMostCheckerAccounts)
      guarded([&] { accounts.emplace(text_in(player.account)); });
  }
  report<ServerInfSendPacket>(player, ServerInfo::kPacketSent, [&](auto& item) {
    item.data_len_ori_ = length;
    item.data_len_ = std::min<uint32_t>(length, YUF_SDK_MAX_PACKET_LEN);
    memcpy(item.data_, packet, item.data_len_);
    SDK_LOG(kLogDebug, "account: %.64s, len: %u|%u|%u", player.account, length, item.data_len_ori_,
            item.data_len_);
  });
}

void on_yuf_sdk_server_get_packet(std::span<const YufSdkServerPacket> fetched) {
  if (!is_on()) return;
  if (const auto rate = tool().fetches.count()) {
    const auto now = static_cast<uint32_t>(QOL_OS::wall_seconds());
    const std::lock_guard guard(tool().mutex);
    tool().last_fetches = {now - rate->seconds, now, rate->per_second()};
  }
  for (const YufSdkServerPacket& one : fetched) {
    const std::span packet(one.packet, one.packet_len);
    uint32_t command = 0;
    if (read_command(packet, &command) == 0 && command == kEchoReply && is_reported(one.account))
      report_fetches(one.account, ServerInfo::kEchoFetched, packet);
  }
}

void on_yuf_sdk_server_get_ticket(const YufSdkAccount& player, const YufSdkTicket& ticket) {
  if (!is_reported(player)) return;
  report<ServerInfTicket>(player, ServerInfo::kTicket, [&](auto& item) {
    bounded_strcpy(item.ticket_, ticket.ticket);
    item.ticket_len_ = std::min<size_t>(ticket.ticket_len, sizeof(item.ticket_) - 1);
  });
}

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
