#include "derivuz/kyt_sdk/framework/function_table.h"

#include "derivuz/kyt_sdk/base/process/forked_child.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/framework/life/life.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"

namespace kyt_sdk_impl {
namespace {

// `function`, made safe for callers outside the library: it throws nothing, and does nothing in a
// forked child.
template <auto function, class... Arguments>
int32_t guarded_call(Arguments... arguments) {
  if (ForkedChild::is_here()) return -1;
  return guarded([&] { return function(arguments...); }, -1);
}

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
      .init = guarded_call<init>,
      .vaj_init = guarded_call<vaj_init>,
      .init_plugins = guarded_call<KytSdkFramework::init_plugins>,
      .fini = guarded_call<KytSdkFramework::fini>,
      .proc = guarded_call<KytSdkFramework::proc>,
      .on_client_msg = guarded_call<KytSdkFramework::on_client_msg>,
      .get_last_error_code = [] { return uint32_t{0}; },
      .get_last_error_msg = [] { return ""; },
  };
  return functions;
}

}  // namespace kyt_sdk_impl
