/*
 * Runs one text through uic_check() once for each configured engine, each time on a fresh copy and
 * with that engine's word types, and gathers the verdicts in one UicIpIsolateResult. check_entry()
 * makes one verdict; check_ip_isolate() sorts them into the default result and the topics, and
 * joins their errors. answer_isolated_at_once() wraps this for a caller that wants the answer
 * during the call: it copies the input, checks it, calls the handler and then writes the bill.
 */
#include "derivuz/kyt_sdk/uic/local/ip_isolate.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/bill/isolate_bill.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

namespace kyt_sdk_impl {
namespace {

using QOL_LIB::bounded_strcpy;

// Must not be 0: it stands in for the default check's code when no engine has the default type,
// and so makes the whole check fail.
constexpr int32_t kNoDefaultEngine = 999;  // an error code, for the log

// An engine that lists no types gives an empty set, which stands for all types, not for none.
WordTypes word_types(const LocalEngine& engine) {
  WordTypes types;
  for (uint32_t i = 0; i < engine.word_type_cnt_; ++i) types.insert(engine.word_type_list_[i]);
  return types;
}

// Resets an entry to a clean verdict on the unmasked text, cut if it is too long. copy() writes no
// terminator, so zeros follow the text; since at most kRoom - 1 bytes are copied, there is room
// for at least one.
void prepare(const UicUserInputInfo& input, UicIpIsolateEntryResult* result) {
  constexpr size_t kRoom = sizeof(result->text);
  result->name[0] = result->check_desc[0] = '\0';
  result->result_flag = result->value = 0;
  result->level = 1;  // what a game gets for a clean text in this check
  const size_t size = input.msg_.copy(result->text, kRoom - 1);
  memset(result->text + size, 0, std::min(kNulsAtAnyEnd, kRoom - size));
}

int32_t check_entry(const UicEngineMgr& engine, const LocalEngine& entry,
                    const UicUserInputInfo& input, UicIpIsolateEntryResult* result) {
  // Comes before the name is set, since it empties the name. It also restores the text:
  // uic_check() masks in place, and an engine must not see the stars of the one before.
  prepare(input, result);
  bounded_strcpy(result->name, entry.topic_result_);
  const UicVerdict verdict =
      engine.uic_check({.door_level = static_cast<int32_t>(input.door_level_),
                        .if_replace = true,
                        .local_language = input.language_,
                        .word_types = word_types(entry)},
                       result->text);
  result->result_flag = verdict.result;
  if (verdict.result != 0) {
    result->value = entry.engine_dirty_value_;
    result->level = verdict.level;
  }
  return verdict.code;
}

}  // namespace

WordTypes get_isolation_word_types() {
  const auto settings = config();
  const LocalEngineCfg& engines = settings->uic_config_.local_engine_cfg_;
  if (engines.cnt_ <= 1) return {};
  for (uint32_t i = 0; i < engines.cnt_; ++i) {
    // The first engine with the flag decides, even if others have it too.
    if (engines.engine_list_[i].is_v4_old_interf_) return word_types(engines.engine_list_[i]);
  }
  return {};
}

int32_t check_ip_isolate(const UicEngineMgr& engine, const UicUserInputInfo& input,
                         UicIpIsolateResult* result) {
  result->account_type = input.account_.account_id_.account_type_;
  result->account = input.account_.account_id_.account_;
  result->request_id = input.req_id_;
  result->callback_data_len = static_cast<uint32_t>(input.callback_data_.size());
  result->callback_data = input.callback_data_.c_str();
  result->topic_count = 0;
  // If no engine has the default type, this is what the game gets: no name, flag 0, level 1 and
  // the unmasked text.
  prepare(input, &result->default_result);

  const auto settings = config();
  const LocalEngineCfg& engines = settings->uic_config_.local_engine_cfg_;
  const char* const text = text_for_log(input.msg_.c_str());
  // Empty until the default engine has been checked; then its code, which may be 0.
  std::optional<int32_t> default_failure;
  int32_t failures = 0;
  for (uint32_t i = 0; i < engines.cnt_; ++i) {
    const LocalEngine& entry = engines.engine_list_[i];
    // Only the first engine of the default type fills the default result. A second one of that
    // type is listed as a topic.
    if (!default_failure && entry.engine_type_ == engines.default_engine_) {
      default_failure = check_entry(engine, entry, input, &result->default_result);
    } else if (const int32_t failure =
                   check_entry(engine, entry, input, &result->topics[result->topic_count++])) {
      SDK_LOG_LIMITED(kLogError, "check msg fail by topic engine type:[%u:%u] |%d: %s,", i,
                      entry.engine_type_, failure, text);
      // Unlike a sum, this can't cancel out: 5 and -5 would add up to 0. But codes 1 and 2 give 3,
      // so the value returned need not be the code of one engine.
      failures |= failure;
    }
  }
  if (const int32_t failure = default_failure.value_or(kNoDefaultEngine)) {
    SDK_LOG_LIMITED(kLogError, "check msg fail by main engine type:%d |%d: %s,",
                    engines.default_engine_, failure, text);
    failures |= failure;
  }

  result->error_code = failures == 0 ? 0 : 500;
  bounded_strcpy(
      result->error_msg,
      failures == 0
          ? "succ"
          : "local check error. please check you input is utf-8 or not or network is ok.");
  return failures;
}

int32_t answer_isolated_at_once(const UicEngineMgr& engine, const KytSdkUicInputInfo& input) {
  struct Work {
    UicUserInputInfo input;
    UicIpIsolateResult result;
  };
  const QOL_Time_Value start = QOL_OS::get_uptime();
  // The result holds pointers into the input, so the two are kept together and must both last
  // until the bill is written.
  Work& work = QOL_LIB::thread_own<Work>();
  work.input.assign(input, UicCallbackType::kAtOnce);
  work.input.account_ = account_of(input);
  work.input.door_level_ = input.door_level_;  // as the game gave it: assign() has a limit

  KytSdkUicCallbackInfo verdict = {
      .result_msg = "", .callback_type = UicCallbackType::kAtOnce, .isolate_result = &work.result};
  // A failed check doesn't end the call: the handler still gets the verdict, with result code 2
  // and whatever the other topics found.
  const int32_t failure = check_ip_isolate(engine, work.input, &work.result);
  if (failure != 0) {
    verdict.result_code = 2;
    count(KytSdkStatId::kIsolatedCheckFailed);
    SDK_LOG_LIMITED(kLogError, "account:%s, local check fail  fail:%d, msg:%s", input.account_,
                    failure, text_for_log(input.msg_));
  }
  // The caller must have made sure that there is a handler, as handle_local_check_ip_isolate()
  // does.
  const int32_t answer = input.result_handler_->handler(verdict);
  if (answer != 0) {
    SDK_LOG_LIMITED(kLogError, "account:%s, result handler  fail:%d, msg:%s", input.account_,
                    answer, text_for_log(input.msg_));
  }
  uic_bill_ipisolate_local_check(input, work.result, answer, start);
  return failure == 0 && answer == 0 ? 0 : -6;
}

}  // namespace kyt_sdk_impl
