// A game server in C that calls every member of the tables of the smaller features:
//
//   features_game BACKEND
//
// The output says what each call answered, and what its callback got. After the release, all calls
// are made once more.
#define _POSIX_C_SOURCE 200809L
#include <kyt_sdk/data_query.h>
#include <kyt_sdk/direct_transfer.h>
#include <kyt_sdk/event_log.h>
#include <kyt_sdk/game_session.h>
#include <kyt_sdk/kyt_sdk.h>
#include <kyt_sdk/picture_check.h>
#include <kyt_sdk/safe_mode.h>
#include <kyt_sdk/self_check.h>
#include <kyt_sdk/sensitive_operations.h>
#include <kyt_sdk/ticket.h>
#include <kyt_sdk/user_profile.h>
#include <stdio.h>
#include <time.h>

static const KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 1234, 5, 0, 6, {0}};

static const KytSdkCommInterf* library;
static int callbacks;

#define HEARD(...) (++callbacks, printf(__VA_ARGS__), 0)

static int32_t on_answer(const KytSdkQueryUserDataResult* a) {
  return HEARD("=%u", a->query_value);
}
static int32_t on_profile(const UidcUserProfileResult* p) {
  return HEARD("=%.*s", (int)p->data_len, p->data);
}
static int32_t on_picture(const KytSdkPictureCheckResult* v) { return HEARD("=%u", v->label); }
static int32_t on_update(const YufSdkSafemodeUpdate* u) { return HEARD("=%u", u->stat_level); }
static int32_t on_page(const YufSdkVerifyUrl* p) { return HEARD("=%s", p->url); }
static int32_t on_result(const YufSdkVerifyResult* r) { return HEARD("=%u", r->result); }
static int32_t on_old_update(const KytSdkSafemodeUpdate* u) { return HEARD("=%u", u->uin); }
static int32_t on_old_page(const KytSdkVerifyUrl* p) { return HEARD("=%s", p->url); }
static int32_t on_old_result(const KytSdkVerifyResult* r) { return HEARD("=%u", r->result); }
static int32_t on_limit(const YufSdkLimitInfo* l) { return HEARD("=%s", l->title); }
static int32_t on_verified(const YufSdkSensitiveVerifyResult* r) { return HEARD("=%u", r->result); }
static int32_t on_manage(const YufSdkManageUrl* p) { return HEARD("=%d", p->result); }
static int32_t on_text(const KytSdkUicTextJudgeResultInfo* verdict) { return !verdict; }

static void pause_briefly(void) {
  const struct timespec time = {0, 1000000};
  nanosleep(&time, NULL);
}

// Prints the result of a call, and waits for the callbacks that it causes.
static void tell(const char* call, int32_t result, int expected) {
  printf(" %s:%d", call, result);
  callbacks = 0;
  for (int i = 0; i < 20000 && result == 0 && callbacks < expected; ++i) {
    library->proc();
    pause_briefly();
  }
}

static void report(void) {
  const WlaxEventInfo event = {kAnn, "trade", "trade|ann|bob", NULL};
  tell("event", kyt_sdk_get_wlax_interf(NULL)->send_wlax(&event), 0);
  const GameSessionInfo session = {kAnn, "192.0.2.7", 2, {1, 2}, 3, {0}};
  tell("session", yuf_sdk_get_game_session_interf()->report_session(&session), 0);
  const DirectTransMsg data = {.msg_id = 0x01390001,
                               .account = kAnn,
                               .anti_data_len_ = 4,
                               .anti_data_ = (const uint8_t*)"data"};
  tell("transfer", kyt_sdk_get_trans_data_interf(NULL)->trans_data(&data), 0);
  YufSdkTicket ticket;
  tell("ticket", kyt_sdk_get_ticket_interf(NULL)->get_ticket(&kAnn, &ticket), 0);
  printf("=%u", ticket.ticket_len);
}

static void ask(void) {
  const KytSdkDataQueryInitInfo for_queries = {on_answer};
  const DataQueryRequest question = {.account = kAnn};
  tell("query", kyt_sdk_get_user_data_query_interf(&for_queries)->query_user_info(&question), 1);

  const KytSdkUidcInitInfo for_profiles = {on_profile};
  const KytSdkUidcInterf* profiles = kyt_sdk_get_uidc_interf(&for_profiles);
  const UidcGetUserProfileReq request = {.account = kAnn};
  tell("profile", profiles->get_user_profile(&request), 1);
  tell("category", profiles->check_category(7, 0, NULL, 0, 4, "kind", 0).category, 0);
}

static void check(void) {
  const KytSdkPictureCheckInitInfo for_pictures = {on_picture};
  const KytSdkPictureCheckInfo picture = {.account = kAnn, .pic_url = "http://p/1.png"};
  tell("picture", kyt_sdk_get_picture_check_interf(&for_pictures)->check_picture(&picture), 1);

  const KytSdkSelfCheckInterf* self = kyt_sdk_get_self_check_interf();
  tell("self", self->check_uic_plugin_ready().code, 0);
  const KytSdkUicTextInitInfo for_texts = {on_text};
  kyt_sdk_get_uic_interf_text(&for_texts);
  for (int i = 0; i < 20000 && self->check_uic_plugin_ready().code == KYT_SDK_SELF_CHECK_NO_WORDS;
       ++i)
    pause_briefly();
  tell("self", self->check_uic_plugin_ready().code, 0);
}

static void verify(const YufSdkSensitiveInterf* sensitive) {
  const SafemodeInitData by_account = {on_update, on_page, on_result};
  const YufSdkVerifyUrlRequest page = {.account = kAnn, .trace_id = "trace"};
  tell("page", yuf_sdk_get_safemode_interf(&by_account)->get_verify_url(&page), 3);
  const KytSdkSafemodeInitInfo by_uin = {on_old_update, on_old_page, on_old_result};
  const KytSdkVerifyUrlRequest old_page = {.uin = 12345, .trace_id = "trace"};
  tell("old_page", kyt_sdk_get_safemode_interf(&by_uin)->get_verify_url(&old_page), 3);

  const YufSdkLimitQuery query = {.account = kAnn};
  tell("limit", sensitive->query_limit(&query), 2);
  const YufSdkManageUrlRequest manage = {.account = kAnn};
  tell("manage", sensitive->get_manage_url(&manage), 1);
  const KytSdkSensitiveInterf* old = kyt_sdk_get_sensitive_interf_ex(&by_uin);
  tell("old_limit", old->get_limit_info(&query), 0);
  tell("old_manage", old->get_manage_url(&manage), 0);
}

int main(int count, char** arguments) {
  if (count != 2) return 2;
  const YufSdkSensitiveInitInfo for_sensitive = {on_limit, on_verified, on_manage};
  if (kyt_sdk_get_wlax_interf(NULL) || yuf_sdk_get_sensitive_interf(&for_sensitive)) return 3;

  const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "token"};
  const KytSdkProxyDomainInfo domains = {arguments[1], arguments[1], NULL, NULL};
  library = kyt_sdk_init_with_domain_and_proc_interf(&game, &domains);
  const YufSdkSensitiveInterf* sensitive = kyt_sdk_get_sensitive_interf(&for_sensitive);
  if (!library || !sensitive) return 4;

  for (int round = 0; round < 2; ++round) {
    report();
    ask();
    check();
    verify(sensitive);
    putchar('\n');
    if (kyt_sdk_release_busi_interf() != 0) return 5;
  }
  return 0;
}
