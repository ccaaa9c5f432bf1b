// A small game server that gets new words while it runs. All that it does for them is to drive the
// library.
//
//   cc lobby_server.c -o lobby_server $(pkg-config --cflags --libs kyt_sdk)
//   ./lobby_server ADDRESS_OF_THE_BACKEND
//
// It waits for a backend that bans "aimbot" as soon as somebody has written it.
#include <kyt_sdk/kyt_sdk.h>
#include <stdio.h>
#include <string.h>
#include <time.h>

static const KytSdkCommInterf* library;
static const KytSdkUicTextInterf* checks;

static int32_t on_verdict(const KytSdkUicTextJudgeResultInfo* verdict) {
  (void)verdict;  // this game shows no chat lines, and names are judged at once
  return 0;
}

// Asks about the name of a lobby again and again, until it is clean (or, if `clean` is 0, until it
// is dirty). Returns whether that came within a minute.
static int show_when(int clean, const char* wish) {
  for (int milliseconds = 0; milliseconds < 60000; milliseconds += 10) {
    char name[64];
    snprintf(name, sizeof(name), "%s", wish);
    KytSdkUicNameUserInputInfo question = {
        .msg_len = (uint32_t)strlen(name), .msg = name, .if_replace = 1};
    if (checks->judge_input_name(&question) == 0 &&
        (question.msg_result_flag == KYT_SDK_UIC_CLEAN) == clean) {
      printf("game     Somebody opens the lobby \"%s\". Everybody reads \"%s\"\n", wish, name);
      fflush(stdout);
      return 1;
    }
    library->proc();
    nanosleep(&(struct timespec){.tv_nsec = 10000000}, NULL);
  }
  return 0;
}

int main(int count, char** arguments) {
  if (count != 2) {
    fprintf(stderr, "usage: %s ADDRESS_OF_THE_BACKEND\n", arguments[0]);
    return 2;
  }
  const char* backend = arguments[1];
  const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "demo token"};
  const KytSdkProxyDomainInfo domains = {backend, backend, backend, backend};
  library = kyt_sdk_init_with_domain_and_proc_interf(&game, &domains);
  if (library && library->init_result == KYT_SDK_BACKEND_UNREACHABLE) {
    // A real game goes on, and asks for the text check again every few seconds.
    printf("game     No backend answers\n");
    return 1;
  }

  const KytSdkUicTextInitInfo callbacks = {on_verdict};
  checks = kyt_sdk_get_uic_interf_text(&callbacks);
  if (!library || !checks) {
    printf("game     The library did not start: its log says why\n");
    return 1;
  }

  if (!show_when(1, "Cheap aimbot here")) return 1;

  // The backend hears of the word from the chat.
  const KytSdkUicTextUserInputInfo line = {
      .account = {.account_ = "Ann", .account_type_ = KYT_SDK_ACCOUNT_OPENID},
      .text = "What is an aimbot?"};
  checks->check_input_text(&line);

  if (!show_when(0, "Cheap aimbot here")) return 1;
  return kyt_sdk_release_busi_interf();
}
