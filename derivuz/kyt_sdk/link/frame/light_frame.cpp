#include "derivuz/kyt_sdk/link/frame/light_frame.h"

#include "commlib/ksb/runtime/byte_order.h"

namespace kyt_sdk_impl {

size_t LightFrameHead::app_frame_offset() const {
  if (!(flags_ & kExtension)) return sizeof(*this);
  return sizeof(*this) + sizeof(uint32_t) + extension().size();
}

Comm_App_Frame& LightFrameHead::app_frame() {
  return *reinterpret_cast<Comm_App_Frame*>(reinterpret_cast<uint8_t*>(this) + app_frame_offset());
}

std::span<const uint8_t> LightFrameHead::extension() const {
  if (!(flags_ & kExtension)) return {};
  const auto* length = reinterpret_cast<const uint8_t*>(this) + sizeof(*this);
  return {length + sizeof(uint32_t), ksb::load_big_endian<uint32_t>(length)};
}

void LightFrameHead::turn_to_network() {
  app_frame().framehead_hton();
  turn_light_head();
}

void LightFrameHead::turn_to_host() {
  turn_light_head();
  app_frame().framehead_ntoh();
}

void LightFrameHead::turn_light_head() {
  frame_len_ = ksb::big_endian(frame_len_);
  flags_ = ksb::big_endian(flags_);
  reserved_ = ksb::big_endian(reserved_);
  version_ = ksb::big_endian(version_);
  uin_ = ksb::big_endian(uin_);
  reserved2_ = ksb::big_endian(reserved2_);
  for (ServicesId* service :
       {&light_send_service_, &app_send_service_, &light_recv_service_, &target_service_})
    *service = service->in_network_order();
}

}  // namespace kyt_sdk_impl
