// What the demo's backend hears from the library, and how it answers.
#pragma once

#include <cstdint>
#include <string>

#include "testing/backend/packed_record.h"
#include "testing/backend/wire_message.h"

// From the library.
constexpr uint32_t kLogin = 310039;
constexpr uint32_t kLogout = 310041;
constexpr uint32_t kClientPacket = 313030;
constexpr uint32_t kPunished = 300004;
constexpr uint32_t kCheckText = 25000013;
constexpr uint32_t kCheckTexts = 20140063;

// To the library.
constexpr uint32_t kDataForClient = 300001;
constexpr uint32_t kPunish = 300003;
constexpr uint32_t kVerdict = 25000014;
constexpr uint32_t kVerdicts = 20140064;

// The frame of a message about the same player as the one that was `heard`.
template <class Record>
std::string reply(const WireMessage& heard, uint32_t command, const Record& record) {
  return heard.reply(command, packed_record(record)).encode();
}
