// A game server that was built for one of the tables of the text check:
//
//   text_check_game GETTER BACKEND
//
// Ann writes "good or bad" through each function that takes a text. The output says what the
// functions returned, and then what the callbacks got:
//
//   name:0=2/good or *** text:0 | Ann=2/good or ***
#include <kyt_sdk/kyt_sdk.h>
#include <kyt_sdk/text_check_topics.h>
#include <kyt_sdk/text_check_versions.h>

#include <chrono>
#include <cstdio>
#include <cstring>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <thread>

namespace {

constexpr char kText[] = "good or bad";
constexpr KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 0, 5, 0, 6, {}};

// Accepted texts whose verdict hasn't come yet: count() adds one, take() subtracts one. A verdict
// too many makes it negative, which game_of() reports as a failure. A plain int will do only while
// the callbacks run on the game's own thread.
int verdicts_to_come = 0;

template <class Result>
void print_result(const Result& result) {
  printf("%u/%s", result.check_result, result.filtered_text);
}

template <class Verdict>
void print_verdict(const Verdict& verdict) {
  // The members that a record has choose the branch at compile time, and the others aren't
  // instantiated, so one template serves records with different members. The order counts: a
  // record that fits several branches is printed by the first. An openid is printed by its length
  // and needs no NUL.
  if constexpr (requires { verdict.openid; }) {
    printf("%.*s=", verdict.openid.openid_len, verdict.openid.openid);
  } else if constexpr (requires { verdict.account.account_; }) {
    printf("%s=", verdict.account.account_);
  } else {
    printf("%s=", verdict.account);
  }
  if constexpr (requires { verdict.msg_judge_category; }) {
    printf("category %u ", verdict.msg_judge_category);
  } else if constexpr (requires { verdict.multi_text_array; }) {
    for (uint32_t i = 0; i < verdict.multi_text_cnt; ++i)
      printf("%u/%s ", verdict.multi_text_array[i].check_ret,
             verdict.multi_text_array[i].result_text);
  } else if constexpr (requires { verdict.results; }) {
    // Prints the first result and how many there are, as in "2/good or *** of 1".
    print_result(verdict.results[0]);
    printf(" of %u ", verdict.result_cnt);
  } else if constexpr (requires { verdict.default_result; }) {
    print_result(verdict.default_result);
    printf(" and %u ", verdict.topic_cnt);
  } else if constexpr (requires { verdict.msg; }) {
    printf("%u/%s ", verdict.msg_result_flag, verdict.msg);
  } else {
    print_result(verdict);
    printf(" ");
  }
}

template <class Verdict>
int32_t take(const Verdict* verdict) {
  --verdicts_to_come;
  print_verdict(*verdict);
  return 0;
}

// Returns a record with Ann's text. The tables have different records: each member that a record
// has gets the same value in all of them.
template <class Record>
std::unique_ptr<Record> text_of_ann() {
  // Static because a record may keep a pointer to it after this function has returned.
  static KytSdkUicAccountV4 account_v4;
  strcpy(account_v4.account, "Ann");
  // make_unique() zeroes the record, so members that aren't set below are 0.
  auto record = std::make_unique<Record>();
  // The length is 3, so the name is "Ann". If the length were ignored, the rest of the string
  // would show up in the output.
  if constexpr (requires { record->openid; }) record->openid = {"Ann, without an end", 3};
  // These tests ask whether the assignment compiles, so the type of `account` decides: it gets a
  // copy of kAnn, a pointer to `account_v4`, or the name alone by strcpy().
  if constexpr (requires { record->account = kAnn; }) record->account = kAnn;
  if constexpr (requires { record->account = &account_v4; }) record->account = &account_v4;
  if constexpr (requires { record->account.account; }) strcpy(record->account.account, "Ann");
  if constexpr (requires { record->msg_len; }) record->msg_len = strlen(kText);
  if constexpr (requires { record->msg = kText; }) record->msg = kText;
  if constexpr (requires { record->text = kText; }) record->text = kText;
  // Compiles only if the characters can be written, as in an array inside the record. A pointer to
  // const characters is set by the line above instead, which an array would not accept.
  if constexpr (requires { record->text[0] = 'a'; }) strcpy(record->text, kText);
  if constexpr (requires { record->multi_text_array; }) {
    record->multi_text_cnt = 2;
    record->multi_text_array[0].text = "good";
    record->multi_text_array[1].text = "bad";
  }
  return record;
}

void judge_name(int32_t (*function)(KytSdkUicNameUserInputInfo*)) {
  char text[] = {'g', 'o', 'o', 'd', ' ', 'o', 'r', ' ', 'b', 'a', 'd'};  // without a NUL
  KytSdkUicNameUserInputInfo name = {sizeof(text), text, 1, 1, 0, 0};
  const int32_t result = function(&name);
  // The function changes `text` in place, and the precision of 11 ends the output where the array
  // ends.
  printf("name:%d=%u/%.*s ", result, name.msg_result_flag, static_cast<int>(sizeof(text)), text);
}

// After the release nobody judges a name. Returns whether the call fails, and only version 4 writes
// into the record.
template <class Table>
bool judges_no_name(const Table& table) {
  if constexpr (requires { table.judge_input_name; }) {
    char text[] = "bad";
    // 7 and 8 are marks in msg_result_flag and dirty_level. The call must return 2 and leave the
    // marks alone, except that version 4 sets the flag to 0. A table without this function passes.
    KytSdkUicNameUserInputInfo name = {3, text, 1, 1, 7, 8};
    const uint32_t flag = std::is_same_v<Table, KytSdkUicInterfV4> ? 0 : 7;
    return table.judge_input_name(&name) == 2 && name.msg_len == 3 &&
           name.msg_result_flag == flag && name.dirty_level == 8;
  }
  return true;
}

void count(const char* name, int32_t result) {
  // A refused text gets no verdict, and counting it would keep game_of() waiting until its time is
  // up.
  if (result == 0) ++verdicts_to_come;
  printf("%s:%d ", name, result);
}

template <class Record>
void check(const char* name, int32_t (*function)(const Record*)) {
  // The record is destroyed at the end of this statement, while its verdict may still be to come,
  // so the library can't rely on the record after the call.
  count(name, function(text_of_ann<Record>().get()));
}

template <class Record, class Verdict>
void check_now(int32_t (*function)(const Record*, Verdict*)) {
  const auto text = text_of_ann<Record>();
  if constexpr (requires { text->check_type; }) {
    // With check_type still 0 and no place for a verdict, the verdict is to come through the
    // callback, so this call is counted. The call below puts its verdict into `verdict` and isn't
    // counted.
    count("later", function(text.get(), nullptr));
    text->check_type = 4;  // the call returns with the verdict
  }
  const auto verdict = std::make_unique<Verdict>();
  printf("now:%d=", function(text.get(), verdict.get()));
  print_verdict(*verdict);
}

template <class Table>
void write_through(const Table& table) {
  // A table has some of these functions, and the ones it lacks are skipped at compile time. The
  // order here is the order of the words in the output.
  if constexpr (requires { table.judge_input_name; }) judge_name(table.judge_input_name);
  if constexpr (requires { table.check_input; }) check("text", table.check_input);
  if constexpr (requires { table.check_input_text; }) check("text", table.check_input_text);
  if constexpr (requires { table.judge_input_chat; }) check("text", table.judge_input_chat);
  if constexpr (requires { table.judge_text; }) check("text", table.judge_text);
  if constexpr (requires { table.judge_text_category; })
    check("category", table.judge_text_category);
  if constexpr (requires { table.check_input_multi_text; })
    check("texts", table.check_input_multi_text);
  if constexpr (requires { table.judge_input_text; }) check_now(table.judge_input_text);
  if constexpr (requires { table.judge_text_now; }) check_now(table.judge_text_now);
  if constexpr (requires { table.judge_pic; })
    printf("pic:%d,%d ", table.judge_pic("?"), table.judge_pic(nullptr));
  if constexpr (requires { table.judge_input_pic; })
    printf("pic:%d ", table.judge_input_pic(nullptr));
}

template <class Table, class Callbacks>
const Table* get(const Table* (*getter)(const Callbacks*)) {
  Callbacks all = {};
  // `take` is a template, and the type of the member it is assigned to picks its Verdict. `all`
  // ends with this function, so the getter must have taken what it needs by the time it returns.
  if constexpr (requires { all.on_text_judge_result; }) all.on_text_judge_result = take;
  if constexpr (requires { all.on_text_judge_result_; }) all.on_text_judge_result_ = take;
  if constexpr (requires { all.on_multi_text_judge_result; }) all.on_multi_text_judge_result = take;
  if constexpr (requires { all.on_chat_judge_result; }) all.on_chat_judge_result = take;
  if constexpr (requires { all.on_chat_judge_result_v4_; }) all.on_chat_judge_result_v4_ = take;
  if constexpr (requires { all.on_input_check_result_; }) all.on_input_check_result_ = take;
  if constexpr (requires { all.on_chat_judge_category_; }) all.on_chat_judge_category_ = take;
  if constexpr (requires { all.unused_1; })
    all.unused_1 = all.unused_2 = [](const void*) { return 0; };
  return getter(&all);
}

// Waits until the vocabulary is loaded: before that, every text is dirty. If it never is, the game
// goes on, and the test fails because of its output.
void wait_for_words() {
  // Uses the table of version 2 whichever one is being tested, since not all of them can judge a
  // name.
  const auto judge = get(kyt_sdk_get_uic_interf_v2)->judge_input_name;
  bool clean = false;
  for (int tries = 0; !clean && tries < 10000; ++tries) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // Made anew for each try, because judging a dirty text overwrites it.
    char text[] = "good";
    KytSdkUicNameUserInputInfo name = {4, text, 1, 0, 0, 0};
    clean = judge(&name) == 0 && name.msg_result_flag == KYT_SDK_UIC_CLEAN;
  }
}

using Proc = int32_t (*)();

template <class Table, class Callbacks>
std::function<bool(Proc)> game_of(const Table* (*getter)(const Callbacks*)) {
  // The lambda keeps a copy of the getter and calls nothing until main() runs it, so building
  // kGames before main() doesn't touch the library.
  return [=](Proc proc) {
    const Table* const table = get(getter);
    // Without callbacks the getter must return null, or the game fails.
    if (!table || getter(nullptr)) return false;
    wait_for_words();
    write_through(*table);
    printf("| ");
    // Verdicts are delivered while proc() is called. The loop gives up after 10,000 turns of at
    // least a millisecond, or about ten seconds.
    for (int i = 0; i < 10000 && verdicts_to_come > 0; ++i) {
      proc();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // The order matters: the release comes once all verdicts are in, and judges_no_name() then
    // calls through the same table, which has to stay readable after the release.
    return verdicts_to_come == 0 && kyt_sdk_release_busi_interf() == 0 && judges_no_name(*table);
  };
}

// GAME(interf_v2) becomes {"interf_v2", game_of(kyt_sdk_get_uic_interf_v2)}, so GETTER is the name
// without its prefix.
#define GAME(getter) \
  { #getter, game_of(kyt_sdk_get_uic_##getter) }
const std::map<std::string, std::function<bool(Proc)>> kGames = {
    GAME(interf_text),
    GAME(interf_multi_text),
    GAME(interf_v5_ex),
    GAME(interf_v2),
    GAME(interf_v3),
    GAME(interf_v3_ex),
    GAME(interf_vsp_mbgame),
    GAME(interf_multi_text_v3_ex),
    GAME(interf_multi_text_vsp_mbgame),
    GAME(interf_ext),
    GAME(interf_vsp),
    GAME(interf_v4),
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) return 2;
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {arguments[2], arguments[2], nullptr, nullptr};
  const KytSdkCommInterf* const library = kyt_sdk_init_with_domain_and_proc_interf(&info, &domains);
  // An unknown GETTER makes at() throw, and nothing catches it. The exit code 3 stands for a
  // failed start as well as for a game that returned false.
  return library && kGames.at(arguments[1])(library->proc) ? 0 : 3;
}
