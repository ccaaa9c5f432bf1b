// Socket addresses as text, and back. Families are the system's AF_INET and AF_INET6. With any
// other family, a call fails with kFamilyNotSupported in errno.
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>

#include <cstddef>

namespace QOL_OS {

// Writes "10.1.2.3", or all eight groups of an IPv6 address: "0:0:0:0:0:0:0:1". Returns the buffer,
// or null with kNoSpace in errno if the text and its NUL don't fit.
const char* inet_ntop(int family, const void* address, char* buffer, size_t size);

// Returns 1, or 0 if the text is no address. Behind the four numbers of an IPv4 address, any text
// may follow, such as a port.
int inet_pton(int family, const char* text, void* address);

// Both work like inet_ntop(). sockaddr_to_text_port() adds the port: "10.1.2.3#9000". If there is
// no room for a port of five digits, it returns null and leaves errno as it is.
const char* sockaddr_to_text(const sockaddr* address, char* buffer, size_t size);
const char* sockaddr_to_text_port(const sockaddr* address, char* buffer, size_t size);

}  // namespace QOL_OS
