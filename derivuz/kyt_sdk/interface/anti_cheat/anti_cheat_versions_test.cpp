#include "include/kyt_sdk/anti_cheat_versions.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "testing/log_lines.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

class AntiCheatVersions : public AntiCheatRoad {};

int32_t on_packet(const KytSdkSendDataInfoV0*) { return 0; }

TEST_F(AntiCheatVersions, LogTheGamesCallbackAndAMissingPacket) {
  in_fresh_process([] {
    KytSdkFramework::set_init_succ(true);
    const LogLines log(QOL_LIB::kLogInfo);
    constexpr KytSdkAntiInitInfoV0 callbacks = {on_packet};
    const KytSdkAntiInterfV0* const table = kyt_sdk_get_anti_interf_v0(&callbacks);
    std::ostringstream callback;
    callback << "send_data_to_client_=" << reinterpret_cast<void*>(on_packet) << "\n";
    EXPECT_NE(log.text().find(callback.str()), std::string::npos) << callback.str() << log.text();

    EXPECT_EQ(table->decrypt_pkg(nullptr), 1);
    EXPECT_EQ(log.lines().back(),
              "4 [kyt_sdk_impl::kyt_sdk_decrypt_pkg_v0] invalid param, decrypt_pkg_info=(nil)");
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
