// Frames and their data as texts, which tests can compare, join and spoil.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/transport/big_frame_manager.h"

inline std::span<const uint8_t> bytes_of(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

inline Comm_App_Frame& frame_in(std::string& bytes) {
  return *reinterpret_cast<Comm_App_Frame*>(bytes.data());
}

inline std::string data_of(const Comm_App_Frame& frame) {
  return {frame.appdata().begin(), frame.appdata().end()};
}

inline std::string make_frame(Comm_App_Frame head, const std::string& data) {
  head.frame_len_ = static_cast<uint32_t>(sizeof(head) + data.size());
  return std::string(reinterpret_cast<const char*>(&head), sizeof(head)) + data;
}

// Returns data that look different if two of their pieces change places.
inline std::string patterned(size_t length) {
  std::string round;  // of 251 bytes; no piece's length is a multiple of this prime number
  for (int byte = 0; byte < 251; ++byte) round += static_cast<char>(byte);
  std::string data;
  while (data.size() < length) data += round;
  data.resize(length);
  return data;
}

// Keeps what is pushed, and answers kSendPipeFull when it has no room.
struct KeepingSink : FrameSink {
  int32_t push_back_sendpipe(const Comm_App_Frame& frame, MessageExtras) override {
    if (frames.size() == room) return comm::kSendPipeFull;
    frames.emplace_back(reinterpret_cast<const char*>(&frame), size_t{frame.frame_len_});
    return 0;
  }

  std::vector<std::string> frames;
  size_t room = SIZE_MAX;
};
