// A game server that uses all of the server API:
//
//   server_api_game START BACKEND
//
// START is yuf, wezo, without_proc, yuf_customized or wezo_customized. With the first three, the
// operator's file names the backend. The output says what the calls returned, and what the
// callbacks got.
#include <kyt_sdk/server_api.h>
#include <stdio.h>
#include <string.h>
#include <time.h>

// Some functions have two names. This calls the one that START chooses.
static int is_wezo;
// With `is_wezo` set, EDITION(init)(&game, &place) calls __wezo_sdk_server_init(). The two
// functions need compatible types, as they are the arms of one conditional expression, and main()
// has to set `is_wezo` before the first use.
#define EDITION(name) (is_wezo ? __wezo_sdk_server_##name : __yuf_sdk_server_##name)

static const YufSdkAccount ann = {"Ann", KYT_SDK_ACCOUNT_OPENID, KYT_SDK_PLATFORM_MOBILE, 1234, 5};
// The first byte is 0, so strlen() would return 0 and the length has to come from sizeof, less one
// for the closing NUL.
static const uint8_t up[] = "\0\0\0\1\0\x16\0\0\0\7\0\0\0\0\0\0\0\0\0\0up";

static void show(const char* call, int32_t result) { printf("%s:%d ", call, result); }

// Runs one frame of the game's loop. Returns false after 10,000 frames, which take ten seconds.
static int next_frame(void) {
  // Counts through the whole run, so all waits share one budget. Once it is used up, a later wait
  // gets at most one more frame.
  static int frames;
  __yuf_sdk_server_proc();
  nanosleep(&(struct timespec){.tv_nsec = 1000000}, NULL);
  return ++frames < 10000;
}

// A callback may run on the library's thread. It leaves its text here for the game's thread to
// print.
static char news[256];
static int has_news;

static int32_t announce(void) {
  // Pairs with the acquire exchange in wait_for_news(): a thread that sees the 1 also sees what
  // was written to `news` before it. So a callback must fill `news` first and call this last.
  __atomic_store_n(&has_news, 1, __ATOMIC_RELEASE);
  return 0;
}

static void wait_for_news(void) {
  // The exchange also clears the flag for the next request. `news` has room for one text, so a
  // request has to be waited for before the next one is sent. When the frames run out, nothing is
  // printed and the line is missing from the output.
  while (!__atomic_exchange_n(&has_news, 0, __ATOMIC_ACQUIRE))
    if (!next_frame()) return;
  printf("%s\n", news);
}

static int32_t start(const char* how, const char* backend) {
  const YufSdkServerAuthInfo game = {1234, "the game's secret"};
  const YufSdkServerDeploymentInfo place = {101, 1000};
  // This comes first because the next test would send "without_proc" to the plain init. For
  // "wezo_customized", strstr() finds "customized" and __wezo_sdk_server_customized_init() runs
  // with BACKEND.
  if (strcmp(how, "without_proc") == 0) return __yuf_sdk_server_init_without_proc(&game, &place);
  if (!strstr(how, "customized")) return EDITION(init)(&game, &place);

  YufSdkServerAccessInfo access = {.environment_type = KYT_SDK_ENVIRONMENT_TEST,
                                   .network_type = KYT_SDK_NETWORK_OTHER};
  strcpy(access.exp_data_proxy_domain, backend);
  strcpy(access.exp_busi_proxy_domain, backend);
  return EDITION(customized_init)(&game, &access);
}

// Sends one packet up, then polls get_packet() with a frame between tries. The polling ends when a
// packet has come, the call fails or the frames run out.
static void use_core(void) {
  static YufSdkServerPacketList list;
  const YufSdkServerAntiCheatCore* core = EDITION(get_anti_cheat_core_object)();
  const YufSdkPlayerAddInfo name = {"Ann the Brave"};
  YufSdkServerPacket packet = {ann, sizeof(up) - 1, {0}};
  memcpy(packet.packet, up, sizeof(up));
  show("add", core->add_player(&ann, &name));
  show("alive", core->keep_alive_player(&ann));
  show("up", core->on_packet_received(&packet));
  while (core->get_packet(&list) == 0 && list.packet_cnt == 0 && next_frame()) continue;
  show("delete", core->delete_player(&ann));
  const YufSdkServerPacket* down = list.packets;
  // The precision keeps printf() within the packet's length, so the packet needs no NUL at its
  // end. A precision must be an int, hence the cast.
  printf("%s=%.*s\n", down->account.account, (int)down->packet_len, down->packet);
}

// Does the same as use_core() with records that point to the account and the bytes instead of
// holding them. `list` starts with a null pointer, so the packet printed at the end lies where
// get_packet() made it point, and it is read after delete_player().
static void use_core_v1(void) {
  const YufSdkServerAntiCheatCoreV1* core = __yuf_sdk_server_get_anti_cheat_core_object_v1();
  const YufSdkAccountV1 bob = {"Bob", KYT_SDK_ACCOUNT_OPENID, KYT_SDK_PLATFORM_MOBILE, 1234, 5};
  const YufSdkPlayerAddInfoV1 name = {"Bob the Bold"};
  const YufSdkServerPacketV1 packet = {&bob, sizeof(up) - 1, up};
  YufSdkServerPacketListV1 list = {0, NULL};
  show("add", core->add_player(&bob, &name));
  show("alive", core->keep_alive_player(&bob));
  show("up", core->on_packet_received(&packet));
  while (core->get_packet(&list) == 0 && list.packet_cnt == 0 && next_frame()) continue;
  show("delete", core->delete_player(&bob));
  const YufSdkServerPacketV1* down = list.packets;
  printf("%s=%.*s\n", down->account->account, (int)down->packet_len, down->packet);
}

static void report(void) {
  static YufSdkGameEvent event = {.log_name = "login", .log_buf = "Ann is here"};
  const YufSdkGameSessionInfo session = {ann, "192.0.2.7", 3, "abc", 1, ""};
  // Set here because C wants constant initialisers for a static record, and `ann` is an object,
  // even though it is const.
  event.account = ann;
  show("events", __yuf_sdk_server_init_game_event());
  show("event", __yuf_sdk_server_report_game_event(&event));
  show("sessions", __yuf_sdk_server_init_game_session());
  show("session", __yuf_sdk_server_report_game_session(&session));
  printf("\n");
}

static void get_light_feature(void) {
  static YufSdkLightFeatureResponse feature;
  const YufSdkLightFeatureRequest request = {"1.2.3"};
  show("features", __yuf_sdk_server_init_light_feature());
  show("feature", __yuf_sdk_server_get_light_feature(&ann, &request, &feature));
  printf("%s=%.*s/%x\n", feature.feature_name, (int)feature.feature_data_len, feature.feature_data,
         feature.feature_data_crc);
}

static int32_t on_safe_mode(const YufSdkSafeModeUpdateInfo* update) {
  snprintf(news, sizeof(news), "%s=%u/%u/%s", update->account.account, update->stat_level,
           update->event_type, update->safe_code);
  return announce();
}

static void ask_for_safe_mode(void) {
  const YufSdkServerSafeModeObject* safe_mode = __yuf_sdk_server_get_safe_mode_object();
  const YufSdkGetSafeModeUpdateRequest request = {ann, "192.0.2.7", 3, "abc", ""};
  // The callback is set before the request goes out, so that an early answer finds it.
  show("set", safe_mode->set_safe_mode_result_callback(on_safe_mode));
  show("safe", safe_mode->get_safe_mode_update_info(&request));
  wait_for_news();
}

static int32_t on_picture(const YufSdkUicPictureCheckResultInfo* verdict) {
  // Twenty characters at most are taken from the message, so a long one can't crowd the label and
  // the callback data out of `news`.
  snprintf(news, sizeof(news), "%s=%u/%.20s/%u/%.20s", verdict->account.account, verdict->err_code,
           verdict->err_msg, verdict->label, verdict->callback_data);
  return announce();
}

static void check_picture(void) {
  const YufSdkServerPictureCheckObject* pictures = __yuf_sdk_server_get_uic_picture_check_object();
  // callback_data_len is 4 although "mine!" has five characters. The output thus tells whether the
  // length or the NUL decides what comes back: "mine" or "mine!".
  const YufSdkUicPictureCheckInfo picture = {
      .account = ann, .pic_url = "ann.png", .callback_data_len = 4, .callback_data = "mine!"};
  show("set", pictures->set_recv_uic_picture_check_result_callback(on_picture));
  show("picture", pictures->uic_picture_check(&picture));
  wait_for_news();
}

static int32_t on_texts(const YufSdkUicJudgeResultInfoBatchMultiText* verdicts) {
  const YufSdkUicBatchMultiTextResult* first = verdicts->multi_text_array;
  snprintf(news, sizeof(news), "%s=%u/%.20s/%.20s", verdicts->account.account,
           verdicts->multi_text_cnt, first->result_text, verdicts->callback_data);
  return announce();
}

static void check_texts(void) {
  static YufSdkBatchMultiTextInputInfo texts = {.multi_text_cnt = 1,
                                                .multi_text_array = {{.text = "good or bad"}},
                                                .callback_data_len = 4,
                                                .callback_data = "mine!"};
  const YufSdkServerBatchMultiTextObject* batch =
      __yuf_sdk_server_get_uic_batch_multi_text_object();
  texts.account = ann;
  show("set", batch->set_recv_batch_multi_text_result_callback(on_texts));
  show("texts", batch->judge_batch_multi_text(&texts));
  wait_for_news();
}

// The player is on a PC, since the integration checker is told only of such players' tickets. The
// ticket is the last word of the output.
static void get_ticket(void) {
  const YufSdkAccount at_pc = {"Ann", KYT_SDK_ACCOUNT_OPENID, KYT_SDK_PLATFORM_PC, 1234, 5};
  YufSdkTicket ticket;
  show("tickets", EDITION(init_ticket)());
  show("ticket", EDITION(get_ticket)(&at_pc, &ticket));
  printf("%s", ticket.ticket);
}

int main(int count, char** arguments) {
  if (count != 3) return 2;
  // Must come before start(), which already uses EDITION. The exit code is 2 for a wrong number of
  // arguments, 3 if the start fails, and otherwise what deinit returns.
  is_wezo = strstr(arguments[1], "wezo") != NULL;
  const YufSdkServerExtendInfo extras = {"/opt/game", "C"};
  if (start(arguments[1], arguments[2]) != 0) return 3;
  show("extras", EDITION(extend_info)(&extras));
  printf("\n");
  use_core();
  use_core_v1();
  report();
  get_light_feature();
  ask_for_safe_mode();
  check_picture();
  check_texts();
  get_ticket();
  return EDITION(deinit)();
}
