#include "commlib/ksb/runtime/text_address.h"

#include <arpa/inet.h>

#include <cstdio>
#include <cstring>

#include "commlib/ksb/runtime/result.h"

int32_t ksb_text_to_ip(uint32_t* destination, const char* text) {
  const in_addr_t address = inet_addr(text);
  if (address == INADDR_NONE) return ksb::kNotAnAddress;
  *destination = address;
  return 0;
}

int32_t ksb_ip_to_text(char* buffer, size_t size, uint32_t address) {
  uint8_t octets[4];
  std::memcpy(octets, &address, sizeof(octets));
  std::snprintf(buffer, size, "%u.%u.%u.%u", octets[0], octets[1], octets[2], octets[3]);
  return 0;
}
