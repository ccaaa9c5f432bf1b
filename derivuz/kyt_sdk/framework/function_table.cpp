#include "derivuz/kyt_sdk/framework/function_table.h"

#include "derivuz/kyt_sdk/framework/life.h"
#include "derivuz/kyt_sdk/framework/plugin_calls.h"
#include "derivuz/kyt_sdk/framework/proc_loop.h"

namespace kyt_sdk_impl {
namespace {

int32_t init(void*, uint32_t game_id, const char* auth_token, bool start_proc_thread,
             const ProxyDomains* domains, int32_t network_type, int32_t environment_type,
             int32_t interface_version) {
  return KytSdkFramework::init({.game_id = game_id,
                                .auth_token = auth_token,
                                .start_proc_thread = start_proc_thread,
                                .domains = domains,
                                .network_type = static_cast<uint32_t>(network_type),
                                .environment_type = static_cast<uint32_t>(environment_type),
                                .interface_version = interface_version});
}

int32_t vaj_init(const char* library_folder, uint32_t game_id, void*, const ProxyDomains* domains,
                 int32_t network_type, int32_t environment_type, int32_t interface_version,
                 uint32_t area) {
  return KytSdkFramework::vaj_init(library_folder, area,
                                   {.game_id = game_id,
                                    .auth_token = nullptr,
                                    .start_proc_thread = true,
                                    .domains = domains,
                                    .network_type = static_cast<uint32_t>(network_type),
                                    .environment_type = static_cast<uint32_t>(environment_type),
                                    .interface_version = interface_version});
}

}  // namespace

const KytSdkFrameworkInterf& framework_functions() {
  static constexpr KytSdkFrameworkInterf functions = {
      .init = init,
      .vaj_init = vaj_init,
      .init_plugins = KytSdkFramework::init_plugins,
      .fini = KytSdkFramework::fini,
      .proc = KytSdkFramework::proc,
      .on_client_msg = KytSdkFramework::on_client_msg,
      .get_last_error_code = [] { return uint32_t{0}; },
      .get_last_error_msg = [] { return ""; },
  };
  return functions;
}

}  // namespace kyt_sdk_impl
