// A game server in C++ that knows its players by number. Ann logs in, her PC sends a packet, and
// she plays until she is punished, or for ten seconds.
//
//   c++ object_server.cpp -o object_server $(pkg-config --cflags --libs kyt_sdk)
//   ./object_server
//
// Game id, token and backend come from kyt_sdk_local_conf.xml in the working folder:
// kyt_sdk/start_by_file.h shows one.
#include <kyt_sdk/antibot_interface.h>

#include <chrono>
#include <cstdio>
#include <string_view>
#include <thread>

namespace {

class Game : public IAntibotBusi {
 public:
  // A real game sends the data on, exactly as it is.
  int32_t SendToClient(uint32_t, uint32_t, int32_t, uint32_t user_id, const char*,
                       uint16_t) override {
    printf("The backend has data for the PC of user %u\n", user_id);
    return 0;
  }

  int32_t PunishUser(uint32_t, int32_t, uint32_t user_id, uint32_t, const AntibotPunishInfo*,
                     const char* reason) override {
    printf("User %u is thrown out: %s\n", user_id, reason ? reason : "no reason given");
    has_punished = true;
    return 0;
  }

  bool has_punished = false;
};

}  // namespace

int main() {
  Game game;
  IAntibotInterface* const antibot = GetAntiBotInterfaceAll();
  const int32_t started = antibot->Initialize(&game, nullptr);
  if (started == KYT_SDK_BACKEND_UNREACHABLE) {
    puts("No backend answers. The library keeps trying");
  } else if (started != 0) {
    fputs("The library did not start: see its log\n", stderr);
    return 1;
  }

  const int32_t world = 5;
  const uint32_t uin = 1000;
  const AntibotPlayerInfo ann = {"Ann", /*user_id=*/77};
  const std::string_view from_client = "what her protection module has sent";
  antibot->AddClient(0, world, uin, 0, &ann);
  antibot->OnRecvBufferFromClient(0, world, uin, from_client.data(), from_client.size());

  for (int frame = 0; frame < 2000 && !game.has_punished; ++frame) {
    antibot->Proc();  // the game's operations run in here
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }

  antibot->DeleteClient(0, world, uin);
  return kyt_sdk_release_busi_interf();
}
