// Making, setting up and closing sockets.
//
// A socket is the system's handle, and -1 means no socket. Like all functions for sockets in this
// folder, these return -1 on failure, with the error's number (error_number.h) in errno.
#pragma once

#include <fcntl.h>
#include <sys/socket.h>

namespace QOL_OS {

// Callers start the socket layer before its first use, and may stop it at the end. Linux has
// nothing to start, so both always succeed.
int socket_init(int major_version, int minor_version);
int socket_fini();

int socket(int family, int type, int protocol);

// Keeps programs that the process starts from getting a socket that another library has made. They
// never get those of socket().
inline int close_on_exec(int handle) { return ::fcntl(handle, F_SETFD, FD_CLOEXEC); }

// Closes the socket and, on success, leaves -1 in the variable.
int closesocket(int* handle);
int closesocket(int handle);

// An option of the level SOL_SOCKET. It sets SO_REUSEADDR: the system's own SO_REUSEPORT would let
// another process take a share of our connections.
inline constexpr int kReusePort = 1024;

int setsockopt(int handle, int level, int option, const void* value, socklen_t length);

// The only mode that can be switched.
inline constexpr int kNonBlocking = O_NONBLOCK;

int sock_enable(int handle, int mode);
int sock_disable(int handle, int mode);

}  // namespace QOL_OS
