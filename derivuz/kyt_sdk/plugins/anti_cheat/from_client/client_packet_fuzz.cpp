// No packet from a player's client may crash the game server, or make the library read behind the
// packet's end. `./run fuzz` spends a minute on looking for a packet that does.
//
// The first byte of an input chooses the player and the settings, the rest is the packet.
#include <cstdio>
#include <cstring>
#include <memory>
#include <vector>

#include "commlib/qollib/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/client_packet.h"
#include "derivuz/kyt_sdk/plugins/testing/packets.h"

using namespace kyt_sdk_impl;

namespace {

enum Choice : uint8_t {
  kPcPlayer = 1,
  kNoMerge = 2,
  kDetectDp = 4,
  kEchoAll = 8,
  kHidden = 16,     // the packet is put into an enciphered one: the fuzzer can't guess its checksum
  kServerApi = 32,  // the game has started with the server API
  kChoices = 64,
};

std::shared_ptr<const Config> make_config(uint8_t choice) {
  const auto config = default_config();
  config->channel_config_.is_dp_anti_data_merge_ = !(choice & kNoMerge);
  config->channel_config_.is_detect_up_proto_type_ = (choice & kDetectDp) != 0;
  config->access_test_config_.is_echo_anti_data_ = (choice & kEchoAll) != 0;
  return config;
}

// Log lines contain texts from the packet. They are formatted here, so that the sanitiser sees a
// text that has no end.
void format_line(int, const char* format, va_list arguments) {
  static char line[10000];
  vsnprintf(line, sizeof(line), format, arguments);
}

// The game reads all bytes that it gets.
int32_t take_for_client(ClientData* data) {
  const std::vector<uint8_t> copy(static_cast<const uint8_t*>(data->data_),
                                  static_cast<const uint8_t*>(data->data_) + data->length_);
  return 0;
}

std::string make_packet(uint8_t choice, const uint8_t* bytes, size_t size) {
  constexpr uint8_t kNoKey = 10;  // there is no such key, so the data are taken as plain
  const std::string packet(reinterpret_cast<const char*>(bytes), size);
  if (!(choice & kHidden)) return packet;
  return packets::hidden(0, kNoKey, packets::checksum(packet), packet);
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  QOL_LIB::set_log_sink(format_line, QOL_LIB::kLogTrace);
  KytSdkCommSvc::set_client_callback(take_for_client, true);
  return KytSdkBusMgr::instance().init();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* input, size_t size) {
  if (size == 0) return 0;
  const uint8_t choice = input[0] % kChoices;
  static std::shared_ptr<const Config> configs[kChoices];
  if (!configs[choice]) configs[choice] = make_config(choice);
  set_config(configs[choice]);

  constexpr uint32_t kStartOfServerApi = 14;  // see integrate_check_tool.cpp
  KytSdkFramework::set_init_interface_version(choice & kServerApi ? kStartOfServerApi : 0);

  AccountRecord account;
  account.construct();
  account.plat_id_ = choice & kPcPlayer ? 2 : 1;

  // The packet gets memory of exactly its length, so that the sanitiser sees who reads behind its
  // end.
  const std::string packet = make_packet(choice, input + 1, size - 1);
  const auto bytes = std::make_unique<uint8_t[]>(packet.size());
  memcpy(bytes.get(), packet.data(), packet.size());
  const int32_t result =
      proc_recv_anti_data({account, *configs[choice]}, {bytes.get(), packet.size()});
  if (result != 0 && result != 3) __builtin_trap();

  take_sent_messages();
  return 0;
}
