// Takes all messages out of the send pipes, and reads them as a proxy does, for tests that have no
// I/O thread.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "derivuz/kyt_sdk/link/frame/light_frame.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/pipe_frame.h"
#include "testing/backend/wire_message.h"

inline std::vector<WireMessage> take_sent_messages() {
  std::vector<WireMessage> messages;
  kyt_sdk_impl::KytSdkBusMgr::instance().drain_send_bus(SIZE_MAX, [&](const void* frame) {
    std::string bytes = copy_of_frame(frame);
    reinterpret_cast<kyt_sdk_impl::LightFrameHead*>(bytes.data())->turn_to_network();
    messages.push_back(WireMessage::decode(bytes));
    return true;
  });
  return messages;
}
