// Light frames travel between the library and the proxies:
//
//   | light head | extension | app frame | account tail |
//
// The light head tells whether there is an extension, and the app frame whether there is an account
// tail. The app frame's length includes the tail. In memory both heads are in host order, and in a
// SendQueue and on the socket in network order.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/services_id.h"

namespace kyt_sdk_impl {

// No pipe takes a longer frame.
constexpr size_t kLongestFrame = 0xFFFF;

struct __attribute__((packed)) LightFrameHead {
  enum Flag : uint32_t {
    kLight = 0x80000000,
    kExtension = 0x08000000,
  };

  uint32_t frame_len_ = 0;  // of the whole light frame
  uint32_t flags_ = 0;      // the flags above, and the options of the app frame
  uint32_t reserved_ = 0;
  uint16_t version_ = 1;
  uint32_t uin_ = 0;  // picks the connection
  uint32_t reserved2_ = 0;
  ServicesId light_send_service_;  // {environment type, light application id}
  ServicesId app_send_service_;
  ServicesId light_recv_service_;  // the proxy's own
  ServicesId target_service_;      // the proxy that relays the frame, or its receiver
  uint8_t reserved3_[4] = {};

  // Returns where the app frame begins. preprocess_recv_frame() must have checked the extension's
  // length before, if there is an extension.
  size_t app_frame_offset() const;
  Comm_App_Frame& app_frame();
  const Comm_App_Frame& app_frame() const { return const_cast<LightFrameHead*>(this)->app_frame(); }

  // Returns a serialised LightAppExtend, or nothing if there is no extension.
  std::span<const uint8_t> extension() const;

  // These convert both heads in place.
  void turn_to_network();
  void turn_to_host();

 private:
  void turn_light_head();
};
static_assert(sizeof(LightFrameHead) == 50);

inline constexpr size_t kHeadsSize = sizeof(LightFrameHead) + sizeof(Comm_App_Frame);

}  // namespace kyt_sdk_impl
