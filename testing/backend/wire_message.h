// WireMessage: a message between the library and a proxy, as the proxy sees it. It is encoded and
// decoded byte by byte, without the library's own code, so that a test can check that code with it.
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
  // A message has two heads. The light head is the first one, and tells the proxy what to do: it
  // hands the message on to the service `target`. The uin in this head has decided which of the
  // library's connections carries the message.
  uint32_t light_flags = 0x80000000;  // every light frame has this flag
  uint32_t light_uin = 0;
  WireService light_sender = {}, light_receiver = {}, target = {};
  std::optional<std::string> extension = {};  // a serialised LightAppExtend

  // The app frame is what the service gets: a head of its own, and the body.
  uint32_t options = 0x03000000;  // the highest byte is the version of this head
  uint32_t command = 0;
  uint32_t uin = 0;
  WireService sender = {}, receiver = {}, proxy = {};
  uint32_t transaction_id = 0;
  uint32_t backfill_transaction_id = 0;  // in a reply: the transaction_id of the request
  uint32_t app_id = 0;
  std::string body = {};
  std::optional<WirePlayer> player = {};  // the account tail

  // Returns the bytes of the frame, with the right lengths and flags.
  std::string encode() const;

  // Reads one whole frame. Throws a std::runtime_error that names the fault if there is one, or if
  // bytes are left over.
  static WireMessage decode(const std::string& frame);

  // Returns a message that goes back to the sender of this one, about the same player.
  WireMessage reply(uint32_t reply_command, std::string reply_body) const;
};
