// A look-up of a host's addresses that ends when its thread is interrupted (interruption.h).
//
// The system's own look-up can't be interrupted, and lasts half a minute if the name server is
// silent. So it runs on another thread. If the caller is interrupted, that thread is left to end by
// itself.
#pragma once

#include <netdb.h>

namespace QOL_OS {

// As getaddrinfo() without a service. Returns EAI_AGAIN after an interruption.
int look_up_interruptibly(const char* host, const addrinfo& hints, addrinfo** found);

}  // namespace QOL_OS
