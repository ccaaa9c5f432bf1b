// Turns records into the bodies of messages that a test sends, and back.
//
//   asked.reply(300026, packed_record(page));
//   const auto request = unpacked_record<ManageUrlReq>(asked.body);
#pragma once

#include <stdexcept>
#include <string>

template <class Record>
std::string packed_record(Record record) {
  std::string bytes(65536, '\0');
  size_t used = 0;
  if (record.pack_to_buffer(bytes.data(), bytes.size(), &used) != 0)
    throw std::runtime_error("the record can't be packed");
  return bytes.substr(0, used);
}

// Throws unless the bytes are one whole record.
template <class Record>
Record unpacked_record(const std::string& bytes) {
  Record record{};
  size_t used = 0;
  if (record.unpack_from_buffer(bytes.data(), bytes.size(), &used) != 0 || used != bytes.size())
    throw std::runtime_error("the bytes are not one record");
  return record;
}
