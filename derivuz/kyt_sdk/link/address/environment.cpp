#include "derivuz/kyt_sdk/link/address/environment.h"

#include <filesystem>
#include <memory>
#include <string_view>

#include "commlib/qollib/os/process.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/shortage.h"
#include "derivuz/kyt_sdk/config/kyt_sdk_local_conf.ksb.h"
#include KYT_SDK_DEFAULT_DOMAINS

namespace kyt_sdk_impl {
namespace {

constexpr char kVariable[] = "kytsdk_env_type";
constexpr uint32_t kOtherTestNumber = 1;  // see config_type()

}  // namespace

KytSdkEnvironmentControler& KytSdkEnvironmentControler::instance() {
  static auto* const controler = new KytSdkEnvironmentControler;  // never destroyed
  return *controler;
}

KytSdkEnvironmentControler::KytSdkEnvironmentControler()
    : default_domains_{table_of(kDefaultDomains[kDataCentreNetwork]),
                       table_of(kDefaultDomains[kOtherNetwork])} {}

void KytSdkEnvironmentControler::choose_environment(uint32_t environment, uint32_t config_type) {
  environment_ = environment;
  config_type_ = config_type;
}

void KytSdkEnvironmentControler::detect_environment_type() {
  if (const uint32_t chosen = input_environment_; chosen != 0) {
    choose_environment(chosen, chosen);
    return;
  }
  if (const char* const value = QOL_OS::getenv(kVariable)) {
    SDK_LOG(kLogInfo, "getenv(\"%s\") is %s", kVariable, value);
    const std::string_view name = value;
    if (name.starts_with("PRODUCT")) {
      choose_environment(kProductEnvironment, kProductEnvironment);
    } else {
      choose_environment(kTestEnvironment,
                         name.starts_with("TEST") ? kOtherTestNumber : kTestEnvironment);
    }
    return;
  }

  std::error_code ignored;
  SDK_LOG(kLogInfo, "try to load local cfg, cwd: %s",
          std::filesystem::current_path(ignored).c_str());
  const std::string path = KytSdkFramework::get_local_cfg_file_path() + "kyt_sdk_local_conf.xml";
  const auto local = std::make_unique<LocalConfig>();
  if (const int32_t result = load_settings(local.get(), path.c_str()); result != 0) {
    choose_environment(kProductEnvironment, kProductEnvironment);
    SDK_LOG(kLogInfo, "can't getenv(\"%s\"), load xml fail: %d, use default (product)", kVariable,
            result);
    return;
  }
  const uint32_t type = local->environment_type_;
  SDK_LOG(kLogInfo, "succ load local config file %s, environment type: %u", path.c_str(), type);
  if (type == kProductEnvironment) {
    choose_environment(kProductEnvironment, kProductEnvironment);
  } else {
    choose_environment(kTestEnvironment,
                       type == kOtherTestNumber ? kOtherTestNumber : kTestEnvironment);
  }
}

void KytSdkEnvironmentControler::switch_environment_type(uint32_t type) {
  input_environment_ = type;
  choose_environment(type, type);
}

KytSdkEnvironmentControler::Domains KytSdkEnvironmentControler::table_of(
    const ProxyDomains& names) {
  Domains domains;
  const auto enter = [&](uint32_t environment, const char* data, const char* busi) {
    if (!data || !busi) return;
    domains[{kDataProxy, environment}] = data;
    domains[{kBusiProxy, environment}] = busi;
  };
  enter(kProductEnvironment, names.data_proxy_domain_, names.busi_proxy_domain_);
  enter(kTestEnvironment, names.exp_data_proxy_domain_, names.exp_busi_proxy_domain_);
  return domains;
}

void KytSdkEnvironmentControler::save_customized_domain_if_need(const ProxyDomains* domains,
                                                                uint32_t network_type) {
  if (!domains) return;
  SDK_LOG(kLogInfo,  // the pointers show which names the game left out
          "data_proxy_domain_=%p, busi_proxy_domain_=%p, exp_data_proxy_domain_=%p, "
          "exp_busi_proxy_domain_=%p",
          domains->data_proxy_domain_, domains->busi_proxy_domain_, domains->exp_data_proxy_domain_,
          domains->exp_busi_proxy_domain_);
  input_network_ = network_type;
  if (network_type > 2) SDK_LOG(kLogError, "invalid network type: %u", network_type);
  network_ = network_type == 1 || network_type == 2 ? kOtherNetwork : kDataCentreNetwork;
  customize(*domains);
}

void KytSdkEnvironmentControler::set_customized_domain_and_network(const ProxyDomains& domains,
                                                                   uint32_t network_type) {
  if (network_type < 2) input_network_ = network_ = network_type;
  customize(domains);
}

void KytSdkEnvironmentControler::customize(const ProxyDomains& names) {
  const Domains domains = table_of(names);
  {
    const std::lock_guard guard(mutex_);
    customized_domains_ = domains;
    if (domains.empty()) return;
    customized_ = true;
  }
  SDK_LOG(kLogInfo, "succ save customized domain, size: %zu", domains.size());
}

KytSdkEnvironmentControler::Domains KytSdkEnvironmentControler::domains_in_force() const {
  const std::shared_lock guard(mutex_);
  return customized_ ? customized_domains_ : default_domains_[network_];
}

std::string KytSdkEnvironmentControler::get_proxy_domain(uint32_t proxy_type) const {
  const uint32_t environment = environment_;
  const Domains domains = domains_in_force();
  const auto found = domains.find({proxy_type, environment});
  if (found != domains.end()) return found->second;
  SDK_LOG_LIMITED(kLogError, "fail to get domain for proxy %u with net: %u, env: %u", proxy_type,
                  network_type(), environment);
  return {};
}

bool KytSdkEnvironmentControler::is_busi_proxy_used() const {
  if (!get_proxy_domain(kBusiProxy).empty()) return true;
  SDK_LOG(kLogInfo, "busi proxy is not used");
  return false;
}

const RegionDomains* KytSdkEnvironmentControler::find_domain_by_region(int32_t region,
                                                                       int32_t distributor) {
  for (const auto& entry : kRegions) {
    if (entry.region == region && entry.distributor == distributor) return &entry.domains;
  }
  return nullptr;
}

const ProxyDomains& KytSdkEnvironmentControler::vaj_domains(uint32_t area) {
  return kVajDomains[area];
}

const char* KytSdkEnvironmentControler::get_environment_desc(uint32_t type) {
  if (type == kTestEnvironment) return "Test environment of secure backend";
  return type == kProductEnvironment ? "Product environment of secure backend" : "";
}

const char* KytSdkEnvironmentControler::get_network_desc(uint32_t type) {
  if (type == kDataCentreNetwork) return "HALVORN IDC network";
  return type == kOtherNetwork ? "Other network rather than IDC" : "";
}

void KytSdkEnvironmentControler::dump_kyt_sdk_access_info() const {
  const Domains domains = domains_in_force();
  const auto name = [&](uint32_t proxy_type, uint32_t environment) {
    const auto found = domains.find({proxy_type, environment});
    return found == domains.end() ? "" : found->second.c_str();
  };
  SDK_LOG(kLogInfo,
          "[CheckPoint] %s data_proxy_domain_=%s, busi_proxy_domain_=%s, "
          "test_data_proxy_domain_=%s, test_busi_proxy_domain_=%s. network_type: %u|%u(%s), "
          "env_type: %u|%u(%s)",
          customized_ ? "input" : "build-in", name(kDataProxy, kProductEnvironment),
          name(kBusiProxy, kProductEnvironment), name(kDataProxy, kTestEnvironment),
          name(kBusiProxy, kTestEnvironment), input_network_.load(), network_type(),
          get_network_desc(network_type()), input_environment_.load(), environment_type(),
          get_environment_desc(environment_type()));
}

}  // namespace kyt_sdk_impl
