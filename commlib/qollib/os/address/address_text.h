// Socket addresses as text, and back. Families are the system's AF_INET and AF_INET6;
// any other one fails with kFamilyNotSupported in errno.
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>

#include <cstddef>

namespace QOL_OS {

// "10.1.2.3", or all eight groups of an IPv6 address: "0:0:0:0:0:0:0:1". Null with
// kNoSpace in errno when the text and its NUL do not fit.
const char* inet_ntop(int family, const void* address, char* buffer, size_t size);

// 1, or 0 when the text is no address. Four numbers make an IPv4 address, whatever
// follows them.
int inet_pton(int family, const char* text, void* address);

const char* sockaddr_to_text(const sockaddr* address, char* buffer, size_t size);

// "10.1.2.3#9000".
const char* sockaddr_to_text_port(const sockaddr* address, char* buffer, size_t size);

}  // namespace QOL_OS
