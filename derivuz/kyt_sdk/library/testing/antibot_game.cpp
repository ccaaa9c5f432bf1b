// A C++ game server that uses the library's object. It calls each operation by its number, which is
// its place in the object's table of virtual functions: a game that was built years ago relies on
// these numbers. The operator's file names the backend.
//
//   antibot_game [briefly]
//
// Ann logs in, sends a packet, and stays until she has got data and a punishment. With "briefly"
// she leaves at once. The output says what each operation returned.
#include <kyt_sdk/antibot_interface.h>

#include <chrono>
#include <cstdio>
#include <cstring>
#include <thread>

namespace {

template <class Result = int32_t, class... Arguments>
Result call(void* object, int slot, Arguments... arguments) {
  using Operation = Result (*)(void* self, Arguments...);
  const Operation* table = nullptr;
  memcpy(&table, object, sizeof(table));
  return table[slot](object, arguments...);
}

struct Game : IAntibotBusi {
  int32_t SendToClient(uint32_t, uint32_t game_id, int32_t world_id, uint32_t user_id,
                       const char* data, uint16_t length) override {
    printf("%.4s:%u/%d/%u ", data + length - 4, game_id, world_id, user_id);
    return 0;
  }

  int32_t PunishUser(uint32_t game_id, int32_t world_id, uint32_t user_id, uint32_t,
                     const AntibotPunishInfo*, const char* reason) override {
    printf("%s:%u/%d/%u ", reason, game_id, world_id, user_id);
    has_punished = true;
    return 0;
  }

  bool has_punished = false;
};

}  // namespace

int main(int count, char**) {
  const bool stays = count == 1;
  Game game;
  IAntibotBusi* const busi = &game;
  void* const antibot = GetAntiBotInterfaceAll();
  const auto show = [&](int slot, auto... arguments) {
    printf("%d=%d ", slot, call(antibot, slot, arguments...));
  };

  const uint32_t uin = 1000;
  // 0: Initialize, 1: AddClient, 2: DeleteClient, 3: OnRecvBufferFromClient, 4: Proc.
  const AntibotPlayerInfo ann = {"Ann the Brave", 77};
  show(0, busi, "unused");
  printf("1=%s ", call(antibot, 1, 0, 5, uin, 0u, &ann) > 0 ? "key" : "none");
  show(3, 0, 5, uin, "a dp package of the client", uint16_t{26});
  for (int i = 0; stays && i < 10000 && !game.has_punished; ++i) {
    call(antibot, 4);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  show(2, 0, 5, uin);

  for (const int slot : {4, 5, 8, 9}) show(slot);
  for (const int slot : {6, 7}) call<void>(antibot, slot);
  for (const int slot : {10, 11, 12, 13}) show(slot, uint32_t(slot));
  show(14, 0, 5, 1u, "data", int16_t{4});
  show(14, 0, 5, 1u, "data", int16_t{-4});
  show(15, 1u, 15);

  // The library calls the game's object in the same way, so its operations must keep their numbers,
  // too.
  call(busi, 0, 0u, 1u, 2, 3u, "zero", uint16_t{4});
  call(busi, 1, 1u, 2, 3u, 0u, static_cast<const AntibotPunishInfo*>(nullptr), "one");
  return kyt_sdk_release_busi_interf();
}
