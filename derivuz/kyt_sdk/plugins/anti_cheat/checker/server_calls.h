// The integration checker is told about a game's calls of the server API. This happens only while
// the setting is_send_server_info_to_checker_ is on, and only for players on a PC. Each call causes
// these numbered reports (server_report.h):
//
//   add player      4: the server's environment, and 1: the role name
//   keep alive      7: how often the game fetches packets, and 2: an empty one
//   delete player   3: an empty one
//   send packet     5: the packet, if it is an echo request, or isn't one package with a body
//   get packet      6: each echo reply, and how often the game fetches packets
//   get ticket      9: the ticket, also if the game uses the C API
//
// A player who has sent an echo request belongs to the checker. Only these players cause reports 7
// and 2, unless the setting is_send_all_server_tick_to_checker_ is on.
//
// Any thread may call these functions. If there is no memory for a report, it is lost, and the
// game's call succeeds all the same.
#pragma once

#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {

// These note what report 4 tells later. The game's token isn't noted: reports are sent to players'
// clients.
void on_yuf_sdk_server_init(uint32_t game_id, Deployment deployment);
void on_yuf_sdk_server_extend_info(const YufSdkServerExtendInfo& info);

void on_yuf_sdk_server_add_player(const YufSdkAccount& player, const char* role_name);
void on_yuf_sdk_server_keep_alive_player(const YufSdkAccount& player);
void on_yuf_sdk_server_delete_player(const YufSdkAccount& player);

// `length` comes from the game and may be wrong. No more bytes are read than a packet's record
// holds.
void on_yuf_sdk_server_send_packet(const YufSdkAccount& player, const uint8_t* packet,
                                   uint32_t length);

void on_yuf_sdk_server_get_packet(std::span<const YufSdkServerPacket> fetched);
void on_yuf_sdk_server_get_ticket(const YufSdkAccount& player, const YufSdkTicket& ticket);

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
