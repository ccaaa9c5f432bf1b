// A small game server, to show how a game works with the library.
//
//   cc game_server.c -o game_server $(pkg-config --cflags --libs kyt_sdk)
//   ./game_server ADDRESS_OF_THE_BACKEND
//
// Ann logs in and plays on her phone, until the backend has her thrown out.
#include <kyt_sdk/kyt_sdk.h>
#include <stdio.h>
#include <time.h>

static const KytSdkAntiInterf* anti;  // the library's anti-cheat functions

static int ann_is_online;  // the library's callbacks run in the main loop, so this needs no lock
static KytSdkAddUserExInfo ann = {
    .account_ = {.account_ = "Ann",
                 .account_type_ = KYT_SDK_ACCOUNT_OPENID,
                 .plat_id_ = KYT_SDK_PLATFORM_MOBILE},
    .client_ip_ = 0xC0A80017,  // 192.168.0.23
    .role_name_ = "Ann the Brave",
};

static void say(const char* text) {
  printf("game     %s\n", text);
  fflush(stdout);
}

// The game's network has brought a packet from the protection module in Ann's phone.
static void on_client_packet(const uint8_t* data, uint32_t length) {
  say("Ann's phone has sent a packet. I pass it up");
  KytSdkRecvDataInfo packet = {
      .account_ = ann.account_, .anti_data_len_ = length, .anti_data_ = data};
  if (anti->recv_data_from_client(&packet) != 0) say("The library refused it: its log says why");
}

// The library calls this when the backend has a packet for a player's phone.
static int32_t send_to_client(const KytSdkAntiSendDataInfo* packet) {
  printf("game     The backend has %u bytes for %s's phone. I hand them down\n",
         packet->anti_data_len, packet->account.account_);
  // A real game sends packet->anti_data here. The phone of this one answers at once. The protection
  // module in the phone writes the 20 bytes before the text: a game never writes them.
  static const uint8_t answer[] =
      "\0\0\0\1\0\x27\0\0\0\7\0\0\0\0\0\0\0\0\0\0"
      "I run twice as fast";
  on_client_packet(answer, sizeof(answer) - 1);
  return 0;
}

// The library calls this when the backend has decided about a player.
static int32_t punish(const KytSdkPunishInfo* order) {
  printf("game     I am told to punish %s: \"%.*s\". I throw her out\n", order->account.account_,
         order->punish_reason_len, order->punish_reason);
  fflush(stdout);
  ann_is_online = 0;
  return 0;
}

int main(int count, char** arguments) {
  if (count != 2) {
    fprintf(stderr, "usage: %s ADDRESS_OF_THE_BACKEND\n", arguments[0]);
    return 2;
  }

  // Start the library. This game has a main loop, and drives the library from there.
  const char* backend = arguments[1];
  const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "demo token"};
  const KytSdkProxyDomainInfo domains = {backend, backend, backend, backend};
  const KytSdkCommInterf* library = kyt_sdk_init_with_domain_and_proc_interf(&game, &domains);

  const KytSdkAntiInitInfo client_callbacks = {send_to_client};
  const KytSdkPunishInitInfo punish_callbacks = {punish};
  anti = kyt_sdk_get_anti_interf(&client_callbacks);
  if (!library || !anti || kyt_sdk_init_punish_inf(&punish_callbacks) != 0) {
    say("The library did not start: its log says why");
    return 1;
  }
  if (library->init_result == KYT_SDK_BACKEND_UNREACHABLE)
    say("No backend answers. The library keeps trying");

  say("Ann logs in");
  ann_is_online = anti->add_user(&ann) == 0;

  // The main loop. Nobody plays for longer than ten seconds here.
  const time_t end = time(NULL) + 10;
  while (ann_is_online && time(NULL) < end) {
    library->proc();
    nanosleep(&(struct timespec){.tv_nsec = 5000000}, NULL);
  }
  const int was_punished = !ann_is_online;

  say("Ann is gone");
  const KytSdkDelUserInfo leaving = {.account_ = ann.account_};
  anti->del_user(&leaving);
  return kyt_sdk_release_busi_interf() == 0 && was_punished ? 0 : 1;
}
