// A small game server whose players chat, to show how a game has their words checked.
//
//   cc chat_server.c -o chat_server $(pkg-config --cflags --libs kyt_sdk)
//   ./chat_server ADDRESS_OF_THE_BACKEND
#include <kyt_sdk/kyt_sdk.h>
#include <stdio.h>
#include <string.h>
#include <time.h>

static const KytSdkCommInterf* library;

static const KytSdkAccount ann = {.account_ = "Ann",
                                  .account_type_ = KYT_SDK_ACCOUNT_OPENID,
                                  .plat_id_ = KYT_SDK_PLATFORM_MOBILE};

static int verdicts;  // so far

// The game's main loop: it drives the library, which calls the game back from here.
static void run_for(int milliseconds) {
  for (int i = 0; i < milliseconds / 5; ++i) {
    library->proc();
    nanosleep(&(struct timespec){.tv_nsec = 5000000}, NULL);
  }
}

static void wait_for_verdict(int number) {
  for (int i = 0; i < 2000 && verdicts < number; ++i) run_for(5);
}

// A name is judged at once. What is dirty in it is masked.
static int is_clean(const KytSdkUicTextInterf* checks, char* text) {
  KytSdkUicNameUserInputInfo name = {
      .msg_len = (uint32_t)strlen(text), .msg = text, .if_replace = 1};
  return checks->judge_input_name(&name) == 0 && name.msg_result_flag == KYT_SDK_UIC_CLEAN;
}

// Until the library has loaded its words, it can judge no name.
static void wait_for_words(const KytSdkUicTextInterf* checks) {
  char name[] = "Ann";
  for (int i = 0; i < 2000 && !is_clean(checks, name); ++i) run_for(5);
}

// The library calls this once for each line.
static int32_t on_verdict(const KytSdkUicTextJudgeResultInfo* verdict) {
  ++verdicts;
  if (verdict->err_code != 0) return 0;  // nobody could judge the line, so nobody reads it
  printf("game     The verdict is there. Everybody reads \"%s\"\n", verdict->filtered_text);
  fflush(stdout);
  return 0;
}

// The library calls this once for several texts that were checked together.
static int32_t on_verdicts(const KytSdkUicMultiTextJudgeResultInfo* all) {
  ++verdicts;
  if (all->result_code != 0) return 0;
  printf("game     The verdicts are there. The page of the guild says");
  for (uint32_t i = 0; i < all->multi_text_cnt; ++i)
    printf("%s \"%s\"", i == 0 ? "" : " and", all->multi_text_array[i].result_text);
  printf("\n");
  fflush(stdout);
  return 0;
}

static void on_chat_line(const KytSdkUicTextInterf* checks, const char* text) {
  printf("game     Ann writes \"%s\". I ask before I show it\n", text);
  fflush(stdout);
  const KytSdkUicTextUserInputInfo line = {.account = ann, .text = text};
  if (checks->check_input_text(&line) != 0) printf("game     The library did not take it\n");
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

  const KytSdkUicTextInitInfo text_callbacks = {on_verdict};
  const KytSdkUicMultiTextInitInfo multi_text_callbacks = {on_verdicts};
  const KytSdkUicTextInterf* checks = kyt_sdk_get_uic_interf_text(&text_callbacks);
  const KytSdkUicMultiTextInterf* multi = kyt_sdk_get_uic_interf_multi_text(&multi_text_callbacks);
  if (!library || !checks || !multi) {
    printf("game     The library did not start: its log says why\n");
    return 1;
  }
  wait_for_words(checks);

  char name[] = "Ann the Bad";
  const int name_is_clean = is_clean(checks, name);
  printf("game     Somebody wants to be \"Ann the Bad\". The library says at once: \"%s\"\n", name);

  on_chat_line(checks, "hello noobs");
  wait_for_verdict(1);

  on_chat_line(checks, "I sell bad gold");
  wait_for_verdict(2);

  printf("game     Ann writes the page of her guild. I ask about all of it at once\n");
  fflush(stdout);
  const KytSdkUicMultiTextUserInputInfo page = {
      .account = ann,
      .multi_text_cnt = 2,
      .multi_text_array = {{.text = "The Brave"}, {.text = "No noobs!"}}};
  multi->check_input_multi_text(&page);
  wait_for_verdict(3);

  run_for(1000);  // if a text were judged twice, its second verdict would come now
  return kyt_sdk_release_busi_interf() == 0 && !name_is_clean && verdicts == 3 ? 0 : 1;
}
