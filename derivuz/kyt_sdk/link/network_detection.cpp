#include "derivuz/kyt_sdk/link/network_detection.h"

#include <algorithm>
#include <atomic>
#include <chrono>

#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "derivuz/kyt_sdk/link/connection/request_client.h"

namespace kyt_sdk_impl {
namespace {

std::atomic<bool> settled{false};

int32_t init_plov(const KytSdkEnvironmentControler& controler) {
  const uint32_t configured = KytSdkFramework::get_init_network_detect_connect_timeout_seconds();
  const std::chrono::seconds timeout(std::clamp(configured, 1u, 10u));
  // The client tries twice, and both tries together get the time of one. So only a host that
  // refuses leaves time for the second try. With the whole time for each try, a game outside the
  // data centre would wait for two of the hosts inside at each start, if they don't answer.
  const std::atomic<bool> never{false};
  const QOL_OS::InterruptibleScope bounded(never, timeout);
  KytSdkLightPlov client;
  const int32_t result = client.connect_to_data_proxy({kDataProxy, 0}, QOL_Time_Value(timeout));
  if (result == kNoProxyAddress) {
    SDK_LOG(kLogError, "fail to random select ip for proxy(%u) with net: %u, env: %u", kDataProxy,
            controler.network_type(), controler.environment_type());
  } else if (result != 0) {
    SDK_LOG(kLogError, "connect proxy(%u) error with net: %u, env: %u, ret: %d", kDataProxy,
            controler.network_type(), controler.environment_type(), result);
  }
  return result;
}

// Returns 0 if the data proxy of the network in force can be reached.
int32_t probe_normal_proxy(const KytSdkEnvironmentControler& controler) {
  int32_t result = KytSdkProxyAddresses::instance().update_proxy_ip_info(kDataProxy);
  if (result != 0) {
    SDK_LOG(kLogError, "fail to get proxy ip info, ret: %d", result);
    return result;
  }
  result = init_plov(controler);
  if (result != 0) SDK_LOG(kLogError, "fail to init plov to proxy, ret: %d", result);
  return result;
}

int32_t detect_network(KytSdkEnvironmentControler& controler) {
  if (controler.has_customized_domains()) {
    settled = true;
    return probe_normal_proxy(controler);
  }
  int32_t result = 0;
  for (const NetworkType network : {kDataCentreNetwork, kOtherNetwork}) {
    controler.set_network_type(network);
    result = probe_normal_proxy(controler);
    if (result == 0) {
      settled = true;
      return 0;
    }
  }
  controler.set_network_type(kDataCentreNetwork);
  SDK_LOG(kLogError, "fail to connect proxy %u, ret: %d", kDataProxy, result);
  return result;
}

}  // namespace

int32_t detect_network_and_environment_type(bool detect_environment_first) {
  auto& controler = KytSdkEnvironmentControler::instance();
  if (detect_environment_first) controler.detect_environment_type();
  const int32_t result = detect_network(controler);
  count(KytSdkStatId::kEnvironmentDetected, controler.environment_type());
  count(KytSdkStatId::kNetworkDetected, controler.network_type());
  return result;
}

bool is_network_settled() { return settled; }

}  // namespace kyt_sdk_impl
