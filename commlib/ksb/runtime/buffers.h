// The buffers that records are packed into and unpacked from.
//
// Each operation checks the room first. If there is too little, it returns kOutputFull or
// kInputShort, and the position stays where it was. Nothing here allocates memory.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "commlib/ksb/runtime/result.h"

struct KsbWriteBuf {
  uint8_t* data = nullptr;
  size_t position = 0;  // bytes written so far
  size_t size = 0;
  bool owns_data = false;  // for callers to set: `data` came from new[], and the buffer deletes it

  KsbWriteBuf() = default;
  KsbWriteBuf(void* bytes, size_t capacity) : data(static_cast<uint8_t*>(bytes)), size(capacity) {}
  KsbWriteBuf(const KsbWriteBuf&) = delete;
  KsbWriteBuf& operator=(const KsbWriteBuf&) = delete;
  ~KsbWriteBuf() {
    if (owns_data) delete[] data;
  }

  size_t room() const { return size - position; }

  // Numbers are written with their most significant byte first.
  int32_t write_uint8(uint8_t value);
  int32_t write_uint16(uint16_t value);
  int32_t write_uint32(uint32_t value);
  int32_t write_int32(int32_t value);
  int32_t write_uint64(uint64_t value);
  int32_t write_bytes(const void* source, size_t length) {
    if (!source) return ksb::kNullPointer;
    if (room() < length) return ksb::kOutputFull;
    std::memcpy(data + position, source, length);
    position += length;
    return ksb::kOk;
  }

  // Overwrite what was written at `place`, without moving the position.
  int32_t write_uint16_at(uint16_t value, size_t place);
  int32_t write_uint32_at(uint32_t value, size_t place);
};

struct KsbReadBuf {
  const uint8_t* data = nullptr;
  size_t position = 0;  // bytes consumed so far
  size_t size = 0;

  KsbReadBuf() = default;
  KsbReadBuf(const void* bytes, size_t length)
      : data(static_cast<const uint8_t*>(bytes)), size(length) {}

  size_t rest() const { return size - position; }

  int32_t read_uint8(uint8_t* value);
  int32_t read_uint16(uint16_t* value);
  int32_t read_uint32(uint32_t* value);
  int32_t read_int32(int32_t* value);
  int32_t read_uint64(uint64_t* value);
  int32_t read_bytes(void* destination, size_t length) {
    if (!destination) return ksb::kNullPointer;
    if (rest() < length) return ksb::kInputShort;
    std::memcpy(destination, data + position, length);
    position += length;
    return ksb::kOk;
  }
};
