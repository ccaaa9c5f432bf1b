/*
 * Packs a payload into a caller's buffer, prints it as text, and reads a protobuf message back
 * from bytes. A payload is a table record, a protobuf message or plain bytes: pack() takes the
 * first of these that is set, in that order. The helpers for messages and bytes set *used only
 * when they succeed.
 */
#include "commlib/comm/app_data.h"

#include <google/protobuf/message_lite.h>

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "commlib/comm/hex_text.h"
#include "commlib/ksb/runtime/result.h"

namespace {

constexpr int32_t kMessageTooLong = -2;
constexpr int32_t kMessageIncomplete = -3;
constexpr int32_t kNoMessage = -2;

// The plain SerializeToArray and ParseFromArray write to the host's standard error when
// a required field is missing.
int32_t pack_message(const google::protobuf::MessageLite& message, void* buffer, size_t room,
                     size_t* used) {
  if (!buffer) return -1;
  const size_t size = message.ByteSizeLong();
  if (size > room) return kMessageTooLong;
  if (!message.IsInitialized()) return kMessageIncomplete;
  // This call relies on the sizes that ByteSizeLong() cached above, so the message must not change
  // in between. It doesn't check the room itself.
  message.SerializeWithCachedSizesToArray(static_cast<uint8_t*>(buffer));
  *used = size;
  return 0;
}

int32_t pack_bytes(std::span<const uint8_t> bytes, void* buffer, size_t room, size_t* used) {
  if (bytes.size() > room) return ksb::kOutputFull;
  // An empty span may have a null data(), which memcpy must not get even for 0 bytes.
  if (!bytes.empty()) memcpy(buffer, bytes.data(), bytes.size());
  *used = bytes.size();
  return 0;
}

}  // namespace

int32_t AppData::pack(void* buffer, size_t room, size_t* used, uint32_t version) const {
  if (table_) return ksb::pack_to_buffer(*table_, record_, 0, buffer, room, used, version);
  if (message_) return pack_message(*message_, buffer, room, used);
  return pack_bytes(bytes_, buffer, room, used);
}

const char* AppData::to_string(char* text, size_t size) const {
  if (table_) return ksb::to_string(*table_, record_, text, size, nullptr, 0, '\n');
  snprintf(text, size, "%s", hex_text(bytes_.first(std::min(bytes_.size(), size / 2))).c_str());
  return text;
}

int32_t unpack_app_data(google::protobuf::MessageLite& message, std::span<const uint8_t> bytes,
                        size_t* used) {
  // The partial parse accepts a message without its required fields, so IsInitialized() has to
  // find them missing. The message has lost its old content even if this fails.
  const bool parsed = message.ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size()));
  if (!parsed || !message.IsInitialized()) return kNoMessage;
  if (used) *used = bytes.size();
  return 0;
}
