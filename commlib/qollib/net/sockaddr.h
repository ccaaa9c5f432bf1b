// Socket addresses as values.
//
//   QOL_Sockaddr_In proxy("10.1.2.3", 9000);
//   connector.connect(&socket, proxy, true);
#pragma once

#include <cstdint>
#include <string>

#include "commlib/qollib/os/address/address_text.h"

// The base class points to the system's address record, which the derived class holds.
class QOL_Sockaddr {
 public:
  virtual ~QOL_Sockaddr() = default;

  // Copies `address`, which must be of the family that the derived class is for.
  virtual void set_sockaddr(const sockaddr* address, socklen_t length) = 0;

  sockaddr* address() { return address_; }
  const sockaddr* address() const { return address_; }
  socklen_t length() const { return length_; }
  void set_length(socklen_t length) { length_ = length; }

  // Returns whether both point to the same record. Derived classes compare the addresses instead.
  bool operator==(const QOL_Sockaddr& other) const {
    return address_ == other.address_ && length_ == other.length_;
  }

 protected:
  QOL_Sockaddr(sockaddr* address, socklen_t length) : address_(address), length_(length) {}
  QOL_Sockaddr(const QOL_Sockaddr&) = delete;
  QOL_Sockaddr& operator=(const QOL_Sockaddr&) = delete;

 private:
  sockaddr* const address_;
  socklen_t length_;
};

// An IPv4 address and a port. Numbers are in host order.
class QOL_Sockaddr_In : public QOL_Sockaddr {
 public:
  QOL_Sockaddr_In();
  QOL_Sockaddr_In(const char* ip, uint16_t port);
  QOL_Sockaddr_In(uint32_t ip, uint16_t port);
  explicit QOL_Sockaddr_In(const sockaddr_in& address);
  QOL_Sockaddr_In(const QOL_Sockaddr_In& other);
  QOL_Sockaddr_In& operator=(const QOL_Sockaddr_In& other);

  // Returns 0, or -2 if the text is null. If the text is no address, sets 255.255.255.255 and
  // returns -1. So the text "255.255.255.255" gives -1, too.
  int set(const char* ip, uint16_t port);
  int set(uint32_t ip, uint16_t port);

  // Looks up the host's address. Returns 0, or the resolver's error.
  int set_by_name(const char* host, uint16_t port);

  void set_sockaddr(const sockaddr* address, socklen_t length) override;

  uint32_t ip() const { return ntohl(in_.sin_addr.s_addr); }
  std::string ip_text() const;
  uint16_t port() const;
  const sockaddr_in& in() const { return in_; }

  // Looks up the name of the host at this address. Returns 0, or the resolver's error.
  int get_host_name(char* name, size_t size) const;

  // is_internal() is explained at QOL_OS::is_internal_ip().
  bool is_internal() const;
  bool is_internet() const { return !is_internal(); }

  bool operator==(const QOL_Sockaddr_In& other) const;
  bool is_ip_equal(const QOL_Sockaddr_In& other) const;

 private:
  sockaddr_in in_{};
};
