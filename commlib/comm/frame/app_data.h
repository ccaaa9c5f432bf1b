// AppData: what stands behind the head of a frame. A function that sends has a parameter of this
// type, so its callers can pass a record, a protobuf message, or plain bytes.
//
//   frame.appdata_encode(room, record);
//
// An AppData only refers to the caller's object: use it as a parameter, and don't keep it.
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

  // Plain bytes with a head before them. Both are copied into the frame, so nobody has to join them
  // first.
  AppData(std::span<const uint8_t> head, std::span<const uint8_t> bytes)
      : head_(head), bytes_(bytes) {}

  // Returns 0, -1 if there is no room, or another result of packing the record. For a message, -1
  // means that there is no buffer, -2 that there is no room, and -3 that a required field is
  // missing.
  int32_t pack(void* buffer, size_t room, size_t* used, uint32_t version = 0) const;

  // How many plain bytes there are; 0 for a record or a message.
  size_t plain_size() const { return head_.size() + bytes_.size(); }

  // Returns `text`, with a record as readable lines, bytes as hexadecimal digits, and nothing for a
  // message.
  const char* to_string(char* text, size_t size) const;

 private:
  // Either a record with its table, or a message, or plain bytes. The others are null or empty.
  void* record_ = nullptr;
  const ksb::RecordTable* table_ = nullptr;
  const google::protobuf::MessageLite* message_ = nullptr;
  std::span<const uint8_t> head_;
  std::span<const uint8_t> bytes_;
};

// Unpacks a record or a message. For a message, -2 means that the bytes are no complete message.
template <class Record>
requires requires { Record::ksb_table; }
int32_t unpack_app_data(Record& record, std::span<const uint8_t> bytes, size_t* used) {
  return record.unpack_from_buffer(bytes.data(), bytes.size(), used);
}
int32_t unpack_app_data(google::protobuf::MessageLite& message, std::span<const uint8_t> bytes,
                        size_t* used);
