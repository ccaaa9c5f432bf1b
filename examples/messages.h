// What the demo's backend hears from the library, and how it answers, in the words of a backend.
#pragma once

#include <cstdint>
#include <string>

#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/backend/packed_record.h"
#include "testing/backend/wire_message.h"

namespace commands = kyt_sdk_impl::commands;

// From the library.
constexpr uint32_t kLogin = commands::kAddUser;
constexpr uint32_t kLogout = commands::kDeleteUser;
constexpr uint32_t kClientPacket = commands::kChannelData;
constexpr uint32_t kPunished = commands::kPunishResult;
constexpr uint32_t kCheckText = commands::kTextRequest;
constexpr uint32_t kCheckTexts = commands::kMultiTextRequest;

// To the library.
constexpr uint32_t kDataForClient = commands::kDataForClient;
constexpr uint32_t kPunish = commands::kPunishClient;
constexpr uint32_t kVerdict = commands::kTextReply;
constexpr uint32_t kVerdicts = commands::kMultiTextReply;

// The frame of a message about the same player as the one that was `heard`.
template <class Record>
std::string reply(const WireMessage& heard, uint32_t command, const Record& record) {
  return heard.reply(command, packed_record(record)).encode();
}
