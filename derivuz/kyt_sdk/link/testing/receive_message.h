// Puts a message from the backend into the receive pipe, as the I/O thread does, for tests that
// have no connection.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "derivuz/kyt_sdk/link/frame/received_frame.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "testing/backend/wire_message.h"

namespace kyt_sdk_impl {

inline void receive_message(const WireMessage& message) {
  std::string bytes = message.encode();
  uint32_t length = 0;
  const std::span unread(reinterpret_cast<uint8_t*>(bytes.data()), bytes.size());
  ASSERT_EQ(preprocess_recv_frame(unread, &length), 0);
  ASSERT_EQ(KytSdkBusMgr::instance().push_recv_bus(bytes.data()), 0);
}

inline void receive_message(uint32_t command, const std::string& body,
                            const std::string& player = "abc") {
  receive_message({.command = command, .body = body, .player = WirePlayer{.account = player}});
}

}  // namespace kyt_sdk_impl
