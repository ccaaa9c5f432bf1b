// AppData: what stands behind the head of a frame. Functions that send take one, and
// callers pass whatever they have: a record, a protobuf message, or plain bytes.
//
//   frame.appdata_encode(room, record);
//
// It refers to the caller's object for the length of the call.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "commlib/ksb/runtime/record.h"

namespace google::protobuf {
class MessageLite;
}

class AppData {
 public:
  template <class Record>
  requires requires { Record::ksb_table; }
  AppData(Record& record) : record_(&record), table_(&Record::ksb_table) {}
  AppData(const google::protobuf::MessageLite& message) : message_(&message) {}
  AppData(std::span<const uint8_t> bytes) : bytes_(bytes) {}

  // Bytes that are somebody else's, and a head for them: each is copied straight into the frame.
  AppData(std::span<const uint8_t> head, std::span<const uint8_t> bytes)
      : head_(head), bytes_(bytes) {}

  // 0, -1 when there is no room, or another result of the record's own. A message gives
  // -1 without a buffer, -2 when there is no room and -3 when it is not complete.
  int32_t pack(void* buffer, size_t room, size_t* used, uint32_t version = 0) const;

  // How many plain bytes there are; 0 for a record or a message.
  size_t plain_size() const { return head_.size() + bytes_.size(); }

  // A record as readable text, bytes as hexadecimal digits, a message as nothing.
  const char* to_string(char* text, size_t size) const;

 private:
  // One of the three.
  void* record_ = nullptr;
  const ksb::RecordTable* table_ = nullptr;
  const google::protobuf::MessageLite* message_ = nullptr;
  std::span<const uint8_t> head_;
  std::span<const uint8_t> bytes_;
};

// The way back. A message gives -2 when the bytes are not one, or not a complete one.
template <class Record>
requires requires { Record::ksb_table; }
int32_t unpack_app_data(Record& record, std::span<const uint8_t> bytes, size_t* used) {
  return record.unpack_from_buffer(bytes.data(), bytes.size(), used);
}
int32_t unpack_app_data(google::protobuf::MessageLite& message, std::span<const uint8_t> bytes,
                        size_t* used);
