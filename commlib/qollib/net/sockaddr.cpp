#include "commlib/qollib/net/sockaddr.h"

#include <cstring>

#include "commlib/qollib/os/address/host_address.h"
#include "commlib/qollib/os/address/resolver.h"

QOL_Sockaddr_In::QOL_Sockaddr_In() : QOL_Sockaddr(reinterpret_cast<sockaddr*>(&in_), sizeof(in_)) {}

QOL_Sockaddr_In::QOL_Sockaddr_In(const char* ip, uint16_t port) : QOL_Sockaddr_In() {
  set(ip, port);
}

QOL_Sockaddr_In::QOL_Sockaddr_In(uint32_t ip, uint16_t port) : QOL_Sockaddr_In() { set(ip, port); }

QOL_Sockaddr_In::QOL_Sockaddr_In(const sockaddr_in& address) : QOL_Sockaddr_In() { in_ = address; }

QOL_Sockaddr_In::QOL_Sockaddr_In(const QOL_Sockaddr_In& other) : QOL_Sockaddr_In(other.in_) {}

QOL_Sockaddr_In& QOL_Sockaddr_In::operator=(const QOL_Sockaddr_In& other) {
  in_ = other.in_;
  return *this;
}

int QOL_Sockaddr_In::set(const char* ip, uint16_t port) {
  if (!ip) return -2;
  set(ntohl(inet_addr(ip)), port);
  return in_.sin_addr.s_addr == INADDR_NONE ? -1 : 0;
}

int QOL_Sockaddr_In::set(uint32_t ip, uint16_t port) {
  in_.sin_family = AF_INET;
  in_.sin_port = htons(port);
  in_.sin_addr.s_addr = htonl(ip);
  return 0;
}

int QOL_Sockaddr_In::set_by_name(const char* host, uint16_t port) {
  int count = 1;
  return QOL_OS::getaddrinfo_to_sockaddr_in(host, port, &count, &in_);
}

void QOL_Sockaddr_In::set_sockaddr(const sockaddr* address, socklen_t length) {
  memcpy(&in_, address, sizeof(in_));
  set_length(length);
}

std::string QOL_Sockaddr_In::ip_text() const {
  char text[INET_ADDRSTRLEN];
  return QOL_OS::inet_ntop(AF_INET, &in_.sin_addr, text, sizeof(text));
}

uint16_t QOL_Sockaddr_In::port() const { return ntohs(in_.sin_port); }

int QOL_Sockaddr_In::get_host_name(char* name, size_t size) const {
  return QOL_OS::getnameinfo_in(in_, name, size);
}

bool QOL_Sockaddr_In::is_internal() const { return QOL_OS::is_internal_ip(in_); }

bool QOL_Sockaddr_In::operator==(const QOL_Sockaddr_In& other) const {
  return is_ip_equal(other) && in_.sin_port == other.in_.sin_port;
}

bool QOL_Sockaddr_In::is_ip_equal(const QOL_Sockaddr_In& other) const {
  return in_.sin_family == other.in_.sin_family && in_.sin_addr.s_addr == other.in_.sin_addr.s_addr;
}
