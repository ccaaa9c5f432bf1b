// Keys made of service addresses.
#pragma once

#include <compare>
#include <cstdint>

#include "commlib/comm/services_id.h"

// Two services, each with a tag and a value. Two keys with the same services can differ in these.
// Their meaning is up to the server that uses the key.
struct ServicesIdPairKey {
  uint16_t first_tag_ = 0xFFFF;
  uint32_t first_value_ = 0;
  ServicesId first_service_;
  uint16_t second_tag_ = 0xFFFF;
  uint32_t second_value_ = 0;
  ServicesId second_service_;

  ServicesIdPairKey() = default;
  ServicesIdPairKey(ServicesId first, ServicesId second)
      : first_service_(first), second_service_(second) {}
  ServicesIdPairKey(uint16_t first_tag, uint32_t first_value, ServicesId first, uint16_t second_tag,
                    uint32_t second_value, ServicesId second)
      : first_tag_(first_tag),
        first_value_(first_value),
        first_service_(first),
        second_tag_(second_tag),
        second_value_(second_value),
        second_service_(second) {}

  friend auto operator<=>(const ServicesIdPairKey&, const ServicesIdPairKey&) = default;
};

// A service and a few values that belong to it. Their meaning is up to the server that uses the
// slot.
struct ServicesIdSlot {
  ServicesId service_;
  uint32_t value32_ = 0;
  uint16_t value16_ = 0;
  uint64_t value64_ = 0;
  uint8_t flag_ = 0;

  void reset() { *this = ServicesIdSlot(); }
};
