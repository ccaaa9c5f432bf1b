// The IPv4 addresses of this host, and which of them it tells others.
#pragma once

#include <netinet/in.h>

#include <string>
#include <vector>

namespace QOL_OS {

// Appends the address of every network interface. Returns 0, or -2 with errno.
int get_ipv4_addresses(std::vector<sockaddr_in>* addresses);

// Returns whether the address lies in a range that the service counts as its internal network.
// These are not the private ranges of the internet: 9.0.0.0 and 172.32.0.0 are inside.
bool is_internal_ip(const sockaddr_in& address);

// Choose the address that this host tells others: the first internal one, or else the first of all.
// Loopback addresses don't count. Return -1, and leave the text as it is, if there are no others.
// get_local_ip() returns -2 if the system doesn't tell the addresses.
int choose_local_ip(const std::vector<sockaddr_in>& addresses, std::string* text);
int get_local_ip(std::string* text);

// Returns that address, or an empty text.
std::string get_local_ip_str();

}  // namespace QOL_OS
