// ServicesId: the address of a service in the heads of frames. The id 0 means any service of the
// type.
#pragma once

#include <compare>
#include <cstdint>

#include "commlib/ksb/runtime/byte_order.h"

struct __attribute__((packed)) ServicesId {
  uint16_t services_type_ = 0;
  uint32_t services_id_ = 0;

  constexpr ServicesId() = default;
  constexpr ServicesId(uint16_t type, uint32_t id) : services_type_(type), services_id_(id) {}

  void set(uint16_t type, uint32_t id) { *this = ServicesId(type, id); }
  void assign(const ServicesId& other) { *this = other; }

  // Changes host order into network order, and network order into host order.
  ServicesId in_network_order() const {
    return {ksb::big_endian(services_type_), ksb::big_endian(services_id_)};
  }

  // By type, then by id.
  friend constexpr auto operator<=>(const ServicesId&, const ServicesId&) = default;
};
static_assert(sizeof(ServicesId) == 6);
