#include "derivuz/kyt_sdk/base/own_service.h"

#include "commlib/qollib/os/address/address_text.h"
#include "commlib/qollib/os/address/host_address.h"
#include "commlib/qollib/os/time/clock.h"

namespace kyt_sdk_impl {

KytSdkSelfSvcInfo& KytSdkSelfSvcInfo::instance() {
  static auto* const self = new KytSdkSelfSvcInfo;  // never destroyed: threads of the game may send
  return *self;
}

KytSdkSelfSvcInfo::KytSdkSelfSvcInfo() {
  in_addr address{};
  if (QOL_OS::inet_pton(AF_INET, QOL_OS::get_local_ip_str().c_str(), &address) == 1) {
    local_ip_ = ntohl(address.s_addr);
  }
}

std::string KytSdkSelfSvcInfo::local_ip_text() const {
  const in_addr address{htonl(local_ip())};
  char text[INET_ADDRSTRLEN];
  return QOL_OS::inet_ntop(AF_INET, &address, text, sizeof(text));
}

uint32_t next_echo_id() {
  static std::atomic<uint32_t> last{static_cast<uint32_t>(QOL_OS::gettimeofday().seconds())};
  return ++last;
}

}  // namespace kyt_sdk_impl
