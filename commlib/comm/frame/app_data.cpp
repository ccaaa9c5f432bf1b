/*
 * Turns the data of a frame into bytes or readable text, and reads protobuf messages back. pack()
 * tries the record's table, then the message, and takes plain bytes as the last case. to_string()
 * has no case for a message, whose empty spans lead to an empty text.
 */
#include "commlib/comm/frame/app_data.h"

#include <google/protobuf/message_lite.h>

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "commlib/ksb/runtime/result.h"
#include "commlib/qollib/text/hex_text.h"

namespace {

constexpr int32_t kMessageTooLong = -2;
constexpr int32_t kMessageIncomplete = -3;
constexpr int32_t kNoMessage = -2;

// SerializeToArray() and ParseFromArray() would write to the game's standard error if a required
// field is missing. So the functions here check that themselves.
int32_t pack_message(const google::protobuf::MessageLite& message, void* buffer, size_t room,
                     size_t* used) {
  if (!buffer) return -1;
  // ByteSizeLong() also caches the sizes that SerializeWithCachedSizesToArray() relies on, so it
  // must run first, and the message must not change in between.
  const size_t size = message.ByteSizeLong();
  if (size > room) return kMessageTooLong;
  if (!message.IsInitialized()) return kMessageIncomplete;
  message.SerializeWithCachedSizesToArray(static_cast<uint8_t*>(buffer));
  *used = size;
  return 0;
}

// Returns where the copy ends.
uint8_t* copy(std::span<const uint8_t> bytes, uint8_t* to) {
  // An empty span may hold a null pointer, which memcpy() must not get even for 0 bytes.
  if (!bytes.empty()) memcpy(to, bytes.data(), bytes.size());
  return to + bytes.size();
}

}  // namespace

int32_t AppData::pack(void* buffer, size_t room, size_t* used, uint32_t version) const {
  if (table_) return ksb::pack_to_buffer(*table_, record_, 0, buffer, room, used, version);
  if (message_) return pack_message(*message_, buffer, room, used);
  if (plain_size() > room) return ksb::kOutputFull;
  copy(bytes_, copy(head_, static_cast<uint8_t*>(buffer)));
  *used = plain_size();
  return 0;
}

const char* AppData::to_string(char* text, size_t size) const {
  if (table_) return ksb::to_string(*table_, record_, text, size, nullptr, 0, '\n');
  const auto shown = [size](std::span<const uint8_t> bytes) {
    // A byte takes two digits, so more than size / 2 bytes can't show. snprintf() cuts what is
    // still too long and ends the text.
    return QOL_LIB::hex_text(bytes.data(), std::min(bytes.size(), size / 2), /*upper=*/true);
  };
  snprintf(text, size, "%s%s", shown(head_).c_str(), shown(bytes_).c_str());
  return text;
}

int32_t unpack_app_data(google::protobuf::MessageLite& message, std::span<const uint8_t> bytes,
                        size_t* used) {
  const bool parsed = message.ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size()));
  if (!parsed || !message.IsInitialized()) return kNoMessage;
  // A protobuf message doesn't mark its own end, so it takes up all the bytes.
  if (used) *used = bytes.size();
  return 0;
}
