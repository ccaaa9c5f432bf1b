#include "commlib/qollib/os/address/address_text.h"

#include <arpa/inet.h>

#include <cerrno>
#include <cstdio>
#include <cstring>

#include "commlib/qollib/os/error_number.h"

namespace QOL_OS {

const char* inet_ntop(int family, const void* address, char* buffer, size_t size) {
  int length;
  if (family == AF_INET) {
    uint8_t b[4];
    memcpy(b, address, sizeof(b));
    length = snprintf(buffer, size, "%u.%u.%u.%u", b[0], b[1], b[2], b[3]);
  } else if (family == AF_INET6) {
    uint16_t g[8];
    memcpy(g, address, sizeof(g));
    for (uint16_t& group : g) group = ntohs(group);
    length = snprintf(buffer, size, "%hx:%hx:%hx:%hx:%hx:%hx:%hx:%hx", g[0], g[1], g[2], g[3], g[4],
                      g[5], g[6], g[7]);
  } else {
    errno = kFamilyNotSupported;
    return nullptr;
  }
  if (static_cast<size_t>(length) < size) return buffer;
  errno = kNoSpace;
  return nullptr;
}

int inet_pton(int family, const char* text, void* address) {
  if (family == AF_INET) {
    unsigned n[4];
    if (sscanf(text, "%u.%u.%u.%u", &n[0], &n[1], &n[2], &n[3]) != 4) return 0;
    for (unsigned number : n) {
      if (number > 255) return 0;
    }
    const in_addr_t bits = htonl(n[0] << 24 | n[1] << 16 | n[2] << 8 | n[3]);
    memcpy(address, &bits, sizeof(bits));
    return 1;
  }
  if (family == AF_INET6) return ::inet_pton(family, text, address);
  errno = kFamilyNotSupported;
  return 0;
}

const char* sockaddr_to_text(const sockaddr* address, char* buffer, size_t size) {
  const void* number = &reinterpret_cast<const sockaddr_in*>(address)->sin_addr;
  if (address->sa_family == AF_INET6) {
    number = &reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr;
  }
  return inet_ntop(address->sa_family, number, buffer, size);
}

const char* sockaddr_to_text_port(const sockaddr* address, char* buffer, size_t size) {
  if (!sockaddr_to_text(address, buffer, size)) return nullptr;
  const size_t length = strlen(buffer);
  constexpr size_t kLongestPort = sizeof("#65535");
  if (size - length < kLongestPort) return nullptr;
  // The port stands at the same place in both families.
  const uint16_t port = reinterpret_cast<const sockaddr_in*>(address)->sin_port;
  snprintf(buffer + length, size - length, "#%u", ntohs(port));
  return buffer;
}

}  // namespace QOL_OS
