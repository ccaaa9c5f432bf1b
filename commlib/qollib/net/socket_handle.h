// QOL_Socket_Handle: a socket with the system's calls as members.
//
// The object is only a number: copies share the socket, and no destructor closes it. The owner of
// the connection calls close(). Functions return -1 if they fail, with the error's number in errno,
// as those of os/net/socket.h do.
#pragma once

#include "commlib/qollib/net/sockaddr.h"
#include "commlib/qollib/os/net/socket.h"

class QOL_Socket_Handle {
 public:
  // Close the old socket first: open() only forgets its number.
  int open(int type, int family, int protocol, bool reuse_address, bool reuse_port);

  // Also binds the socket to `local`, unless that is null. `family` must then be 0 or the family of
  // `local`.
  int open(int type, const QOL_Sockaddr* local, int family, int protocol, bool reuse_address,
           bool reuse_port);

  // Does nothing if no socket is open. Leaves errno as it is.
  void close();

  int bind(const QOL_Sockaddr* local);
  int connect(const QOL_Sockaddr& remote);
  int getpeername(QOL_Sockaddr* peer) const;
  int getsockname(QOL_Sockaddr* local) const;
  int getsockopt(int level, int option, void* value, socklen_t* length) const;
  int setsockopt(int level, int option, const void* value, socklen_t length);
  int enable_mode(int mode);
  int disable_mode(int mode);
  int shutdown(int how);

  ssize_t recv(void* buffer, size_t size, int flags = 0);
  ssize_t send(const void* data, size_t length, int flags = 0);

  int get_handle() const { return handle_; }
  void set_handle(int handle) { handle_ = handle; }

 private:
  int handle_ = -1;
};
