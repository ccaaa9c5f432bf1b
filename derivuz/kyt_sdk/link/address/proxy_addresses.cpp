#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"

#include <algorithm>
#include <utility>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/random.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/dns_parser.h"
#include "derivuz/kyt_sdk/link/address/environment.h"

namespace kyt_sdk_impl {
namespace {

constexpr QOL_Time_Value kSilenceRemembered(60);

}  // namespace

KytSdkProxyAddresses& KytSdkProxyAddresses::instance() {
  static auto* const addresses = new KytSdkProxyAddresses;  // never destroyed
  return *addresses;
}

int32_t KytSdkProxyAddresses::update_proxy_ip_info(uint32_t proxy_type) {
  const std::string domain = KytSdkEnvironmentControler::instance().get_proxy_domain(proxy_type);
  if (domain.empty()) {
    SDK_LOG(kLogError, "can't find domain info for proxy %u", proxy_type);
    return -1;
  }
  KytSdkDnsParser parser(domain);
  if (const int32_t result = parser.get_resolved_ip_list(); result != 0) {
    // Log readers know the line with this comma.
    SDK_LOG(kLogError, "fail to update proxy ip info for %u， domain=[%s];", proxy_type,
            domain.c_str());
    count(KytSdkStatId::kAddressRefreshFailed, proxy_type);
    return result;
  }
  Resolved resolved = {domain, {parser.ip_list().begin(), parser.ip_list().end()}};
  const std::lock_guard guard(mutex_);
  resolved_.insert_or_assign(proxy_type, std::move(resolved));
  return 0;
}

void KytSdkProxyAddresses::update_all_proxy_ip_info() {
  update_proxy_ip_info(kDataProxy);
  if (KytSdkEnvironmentControler::instance().is_busi_proxy_used()) update_proxy_ip_info(kBusiProxy);
}

std::string KytSdkProxyAddresses::random_select_ip(uint32_t proxy_type,
                                                   const std::vector<std::string>& avoid,
                                                   bool in_turn) const {
  std::string ip;
  {
    const std::shared_lock guard(mutex_);
    const auto found = resolved_.find(proxy_type);
    if (found != resolved_.end()) ip = draw(found->second.addresses, avoid, in_turn);
  }
  if (ip.empty()) {
    SDK_LOG_LIMITED(kLogError, "can't find ip list for proxy %u", proxy_type);
  } else {
    SDK_LOG(kLogDebug, "random select ip %s for proxy %u", ip.c_str(), proxy_type);
  }
  return ip;
}

std::string KytSdkProxyAddresses::draw(std::vector<std::string> addresses,
                                       const std::vector<std::string>& avoid, bool in_turn) const {
  const auto leave_out = [&](const std::string& ip) {
    if (addresses.size() > 1) std::erase(addresses, ip);
  };
  // After a move, the last host isn't among the addresses. Most games would then meet at the one
  // that follows it.
  const bool is_last_known = !avoid.empty() && std::ranges::count(addresses, avoid.back()) > 0;
  for (const std::string& ip : avoid) leave_out(ip);
  if (in_turn && is_last_known) {
    const auto next = std::ranges::upper_bound(addresses, avoid.back());
    return next != addresses.end() ? *next : addresses.front();
  }
  const QOL_Time_Value now = QOL_OS::get_uptime();
  for (const Silence& silence : silences_) {
    if (now - silence.time < kSilenceRemembered) leave_out(silence.ip);
  }
  return addresses[kyt_sdk_random() % addresses.size()];
}

void KytSdkProxyAddresses::note_silence(const std::string& ip) {
  const QOL_Time_Value now = QOL_OS::get_uptime();
  const std::lock_guard guard(mutex_);
  std::erase_if(silences_, [&](const Silence& silence) {
    return silence.ip == ip || now - silence.time >= kSilenceRemembered;
  });
  silences_.insert(silences_.begin(), {ip, now});
}

bool KytSdkProxyAddresses::is_current(uint32_t proxy_type) const {
  const std::string domain = KytSdkEnvironmentControler::instance().get_proxy_domain(proxy_type);
  if (domain.empty()) return true;
  const std::shared_lock guard(mutex_);
  const auto found = resolved_.find(proxy_type);
  return found != resolved_.end() && found->second.domain == domain;
}

}  // namespace kyt_sdk_impl
