// A game server that takes no callbacks: it fetches what waits for its clients, in its own loop.
//
//   cc polling_server.c -o polling_server $(pkg-config --cflags --libs kyt_sdk)
//   ./polling_server ADDRESS_OF_THE_BACKEND
//
// Bob logs in, his phone sends a packet, and he leaves when it has got the answer.
#include <kyt_sdk/server_api.h>
#include <stdio.h>
#include <string.h>
#include <time.h>

static const YufSdkAccount bob = {
    .account = "Bob", .account_type = KYT_SDK_ACCOUNT_OPENID, .plat_id = KYT_SDK_PLATFORM_MOBILE};

static void say(const char* text) {
  printf("game     %s\n", text);
  fflush(stdout);
}

static int32_t start_library(const char* backend) {
  const YufSdkServerAuthInfo game = {.game_id = 1234, .auth_token = "demo token"};
  YufSdkServerAccessInfo access = {.environment_type = KYT_SDK_ENVIRONMENT_PRODUCT,
                                   .network_type = KYT_SDK_NETWORK_OTHER};
  // The other three names stay empty: this game needs no business proxy and no test environment.
  snprintf(access.data_proxy_domain, sizeof(access.data_proxy_domain), "%s", backend);
  return __yuf_sdk_server_customized_init(&game, &access);
}

// The game's network has brought a packet from the protection module in Bob's phone.
static void pass_up(const YufSdkServerAntiCheatCore* core, const void* data, size_t length) {
  YufSdkServerPacket packet = {.account = bob, .packet_len = (uint32_t)length};
  if (length > sizeof(packet.packet)) return;
  memcpy(packet.packet, data, length);
  say("Bob's phone has sent a packet. I pass it up");
  if (core->on_packet_received(&packet) != 0) say("The library refused it: its log says why");
}

// Fetches all packets that wait for clients, once in every frame. Returns how many there were.
static uint32_t hand_down(const YufSdkServerAntiCheatCore* core) {
  static YufSdkServerPacketList list;  // 200 KB
  uint32_t fetched = 0;
  do {
    core->get_packet(&list);
    for (uint32_t i = 0; i < list.packet_cnt; ++i) {
      const YufSdkServerPacket* packet = &list.packets[i];  // a real game sends it here
      printf("game     I have fetched \"%.*s\" for %s's phone, and hand it down\n",
             (int)packet->packet_len, (const char*)packet->packet, packet->account.account);
    }
    fetched += list.packet_cnt;
  } while (list.packet_cnt == YUF_SDK_MAX_PACKET_CNT);  // a full list: there may be more
  return fetched;
}

int main(int count, char** arguments) {
  if (count != 2) {
    fprintf(stderr, "usage: %s ADDRESS_OF_THE_BACKEND\n", arguments[0]);
    return 2;
  }
  const int32_t started = start_library(arguments[1]);
  if (started == KYT_SDK_BACKEND_UNREACHABLE) {
    say("No backend answers. The library keeps trying");
  } else if (started != 0) {
    say("The library did not start: its log says why");
    return 1;
  }
  const YufSdkServerAntiCheatCore* core = __yuf_sdk_server_get_anti_cheat_core_object();

  say("Bob logs in");
  const YufSdkPlayerAddInfo name = {"Bob the Bold"};
  core->add_player(&bob, &name);

  // A real game gets these bytes from its network.
  static const char packet[] =
      "\0\0\0\1\0\x1F\0\0\0\7\0\0\0\0\0\0\0\0\0\0"
      "I play fair";
  pass_up(core, packet, sizeof(packet) - 1);

  // The main loop. Nobody waits for longer than ten seconds here.
  const time_t end = time(NULL) + 10;
  uint32_t answers = 0;
  while (answers == 0 && time(NULL) < end) {
    nanosleep(&(struct timespec){.tv_nsec = 5000000}, NULL);
    answers = hand_down(core);
  }

  say("Bob is gone");
  core->delete_player(&bob);
  return __yuf_sdk_server_deinit() == 0 && answers > 0 ? 0 : 1;
}
