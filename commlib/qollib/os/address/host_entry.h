// The older look-ups, which answer with a host entry: name and addresses in one record. They ask
// the same Resolver as the functions of resolver.h.
//
// The entry belongs to the calling thread, and is good until this thread's next look-up here. A
// null pointer means that there is no answer.
#pragma once

#include <netdb.h>

namespace QOL_OS {

const hostent* gethostbyname(const char* host, int family = AF_INET);

// Looks up the name of the host at `address`, which is an in_addr or an in6_addr.
const hostent* gethostbyaddr(const void* address, socklen_t length, int family);

}  // namespace QOL_OS
