// The older look-ups, which answer with a host entry: names and addresses in one.
//
// The entry belongs to the calling thread and is good until its next look-up here. Null
// means that there is no answer. They ask the same Resolver as resolver.h.
#pragma once

#include <netdb.h>

namespace QOL_OS {

const hostent* gethostbyname(const char* host, int family = AF_INET);

// The name of the host at an in_addr or in6_addr.
const hostent* gethostbyaddr(const void* address, socklen_t length, int family);

}  // namespace QOL_OS
