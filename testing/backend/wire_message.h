// WireMessage: a message between the SDK and a proxy, as the proxy sees it. Encoding and
// decoding are written for themselves, byte by byte, so that they check the library's.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

struct WireService {
  uint16_t type = 0;
  uint32_t id = 0;
  bool operator==(const WireService&) const = default;
};

struct WirePlayer {
  std::string account;
  uint16_t account_type = 0;
  uint16_t plat_id = 0;
  uint32_t game_id = 0;
  uint32_t world_id = 0;
  uint32_t channel_id = 0;
  uint64_t role_id = 0;
  bool operator==(const WirePlayer&) const = default;
};

struct WireMessage {
  // The light head. Its uin picks the connection; the proxy hands the frame to the target.
  uint32_t light_flags = 0x80000000;
  uint32_t light_uin = 0;
  WireService light_sender = {}, light_receiver = {}, target = {};
  std::optional<std::string> extension = {};  // a serialised LightAppExtend

  // The app frame.
  uint32_t options = 0x03000000;
  uint32_t command = 0;
  uint32_t uin = 0;
  WireService sender = {}, receiver = {}, proxy = {};
  uint32_t transaction_id = 0;
  uint32_t backfill_transaction_id = 0;
  uint32_t app_id = 0;
  std::string body = {};
  std::optional<WirePlayer> player = {};  // the account tail

  // The bytes of the frame, every length and flag as they should be.
  std::string encode() const;

  // A frame whole and nothing else; throws std::runtime_error with what is wrong with it.
  static WireMessage decode(const std::string& frame);

  // Back to the sender, about the same player.
  WireMessage reply(uint32_t reply_command, std::string reply_body) const;
};
