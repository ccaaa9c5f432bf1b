#include "commlib/ksb/runtime/text/text_address.h"

#include <cstdio>
#include <cstring>

#include "commlib/ksb/runtime/result.h"
#include "commlib/qollib/net/sockaddr.h"

int32_t ksb_text_to_ip(uint32_t* destination, const char* text) {
  QOL_Sockaddr_In address;
  if (address.set(text, 0) != 0) return ksb::kNotAnAddress;
  *destination = address.in().sin_addr.s_addr;
  return 0;
}

int32_t ksb_ip_to_text(char* buffer, size_t size, uint32_t address) {
  uint8_t octets[4];
  std::memcpy(octets, &address, sizeof(octets));
  std::snprintf(buffer, size, "%u.%u.%u.%u", octets[0], octets[1], octets[2], octets[3]);
  return 0;
}
