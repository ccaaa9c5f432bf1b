// What the integration checker is told of a game's calls of the server API: numbered reports
// (server_report.h), for PC players only, and only while is_send_server_info_to_checker_ is on.
//
//   add player     4 the server's environment, 1 the role name
//   keep alive     7 how often the game fetches, 2                  for the checker's players
//   delete player  3
//   send packet    5 the packet, if it's an echo request or no package of the channel
//   get packet     6 each echo reply, and how often the game fetches
//   get ticket     9 the ticket
//
// A player becomes one of the checker's by an echo request. Any thread may call. A report that
// finds no memory is lost, and the game's call goes on without it.
#pragma once

#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl::KytSdkIntegrateCheckTool {

// These two are kept for report 4. It goes to players, so the token is none of its business.
void on_yuf_sdk_server_init(uint32_t game_id, Deployment deployment);
void on_yuf_sdk_server_extend_info(const YufSdkServerExtendInfo& info);

void on_yuf_sdk_server_add_player(const YufSdkAccount& player, const char* role_name);
void on_yuf_sdk_server_keep_alive_player(const YufSdkAccount& player);
void on_yuf_sdk_server_delete_player(const YufSdkAccount& player);

// `length` is what the game claims: no more is read than a packet's record holds.
void on_yuf_sdk_server_send_packet(const YufSdkAccount& player, const uint8_t* packet,
                                   uint32_t length);

void on_yuf_sdk_server_get_packet(std::span<const YufSdkServerPacket> fetched);
void on_yuf_sdk_server_get_ticket(const YufSdkAccount& player, const YufSdkTicket& ticket);

}  // namespace kyt_sdk_impl::KytSdkIntegrateCheckTool
