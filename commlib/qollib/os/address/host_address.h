// The IPv4 addresses of this host, and the one that it gives as its own.
#pragma once

#include <netinet/in.h>

#include <string>
#include <vector>

namespace QOL_OS {

// Appends the address of every network interface. 0, or -2 with errno.
int get_ipv4_addresses(std::vector<sockaddr_in>* addresses);

// Whether the address lies in a range that the service counts as its internal network.
// These are not the private ranges of the internet: 9.0.0.0 and 172.32.0.0 are inside.
bool is_internal_ip(const sockaddr_in& address);

// The host's own address: the first internal one; without one, the first that is not
// loopback. -1 when there is neither; the text then stays as it was.
int choose_local_ip(const std::vector<sockaddr_in>& addresses, std::string* text);
int get_local_ip(std::string* text);

// The same, or an empty text.
std::string get_local_ip_str();

}  // namespace QOL_OS
