// How the demo's backend answers what it hears from the library.
#pragma once

#include <cstdint>
#include <string>

#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/backend/packed_record.h"
#include "testing/backend/wire_message.h"

namespace commands = kyt_sdk_impl::commands;

// The frame of a message about the same player as the one that was `heard`.
template <class Record>
std::string reply(const WireMessage& heard, uint32_t command, const Record& record) {
  return heard.reply(command, packed_record(record)).encode();
}
