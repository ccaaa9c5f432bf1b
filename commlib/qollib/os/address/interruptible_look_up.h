// A look-up of a host's addresses that ends when its thread is interrupted (interruption.h).
//
// Nothing cuts the system's own short, and a silent name server holds it for half a minute. So it
// runs on another thread, which can be left to end by itself.
#pragma once

#include <netdb.h>

namespace QOL_OS {

// As getaddrinfo() without a service. EAI_AGAIN after an interruption.
int look_up_interruptibly(const char* host, const addrinfo& hints, addrinfo** found);

}  // namespace QOL_OS
