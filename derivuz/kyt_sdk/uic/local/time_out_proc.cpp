/*
 * Gives a pending input its verdict from the local engine and hands that to the game's callback.
 * The call operator records how long the input has waited, then picks one of three paths by the
 * callback type: isolated, multi-text or, for the rest, plain text. Each path checks first, calls
 * the callback next and writes the bill last, with a step time taken on either side of the
 * callback. A failed check doesn't stop this: the game is still called, with result code 2.
 * Verdicts point into local variables or a member, so these must last until the bill is written.
 */
#include "derivuz/kyt_sdk/uic/local/time_out_proc.h"

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/bill/isolate_bill.h"
#include "derivuz/kyt_sdk/uic/bill/multi_text_bill.h"
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/local/ip_isolate.h"

namespace kyt_sdk_impl {
namespace {

constexpr char kStatus[] = "src timeout, local result";

// If the configuration says so, the game can tell from the verdict that the backend gave none.
uint32_t reported_flag(uint32_t result) {
  // Only results up to KYT_SDK_UIC_DIRTY are shifted; a higher one goes out unchanged even if the
  // setting is on. A result of 0 becomes KYT_SDK_UIC_CLEAN_LATE itself.
  const bool late = result <= KYT_SDK_UIC_DIRTY && KytSdkFramework::if_return_timeout_err_code();
  return late ? result + KYT_SDK_UIC_CLEAN_LATE : result;
}

}  // namespace

void UicTimeOutProc::operator()(UicUserInputInfo* input) {
  const QOL_Time_Value now = QOL_OS::gettimeofday();
  const QOL_Time_Value elapsed = now - input->msg_add_time_;
  // The integer division rounds down to steps of 100 ms, so a wait of 1234 ms is counted under
  // 1200.
  count(KytSdkStatId::kTimeoutDelays, elapsed.to_msec() / 100 * 100);
  count(KytSdkStatId::kInputsTimedOut);
  count(KytSdkStatId::kTimeoutTimes, get_time_bucket(elapsed.to_msec()));
  SDK_LOG(kLogInfo,
          "openid:%s, elapsed:%lld us, classify_id:%u, msg:%s, add time:%lld, cur time:%lld, "
          "door_level:%u",
          input->account_.account_id_.account_, static_cast<long long>(elapsed.to_usec()),
          input->msg_scene_, input->msg_.c_str(),
          static_cast<long long>(input->msg_add_time_.to_usec()),
          static_cast<long long>(now.to_usec()), input->door_level_);

  // Isolated inputs leave here, and so don't add to timeout_nodes_num_.
  if (input->uic_callback_type_ == UicCallbackType::kIsolated) return answer_isolated(input);
  if (input->uic_callback_type_ == UicCallbackType::kMultiText) {
    answer_multi_text(input);
  } else {
    answer_text(input);
  }
  counters_.count(&InputCounters::timeout_nodes_num_);
}

void UicTimeOutProc::answer_text(UicUserInputInfo* input) const {
  TextOutcome outcome = {.result = TextOutcome::kTimeout, .status = kStatus, .input = input};
  TextInWork text(input->msg_);
  const UicVerdict found =
      engine_.uic_check({.door_level = static_cast<int32_t>(input->door_level_),
                         .if_replace = true,
                         .local_language = input->language_,
                         .word_types = get_isolation_word_types()},
                        text.bytes);
  outcome.steps.next();
  KytSdkUicResultInfo info = input->result_info();
  info.msg_result_flag = reported_flag(found.result);
  info.dirty_level = found.level;
  info.msg_len = static_cast<uint32_t>(found.length);
  info.msg = text.bytes;

  KytSdkUicCallbackInfo verdict;
  verdict.result_info = &info;
  // The label follows the engine's own result and not info.msg_result_flag, which may already
  // contain the offset for a late answer.
  verdict.label = found.result != 0 ? kLabelDirty : kLabelClean;
  if (found.code != 0) {
    count(KytSdkStatId::kTimeoutChecksFailed);
    SDK_LOG_LIMITED(kLogError, "UicTimeOutProc uic_check failed");
    report_local_failure(&verdict);
  }
  report_uic_verdict_stat(info.msg_result_flag, verdict.label);
  count(KytSdkStatId::kTimeoutVerdicts, info.msg_result_flag);
  executor_.do_callback(input, &verdict);
  outcome.steps.next();
  outcome.info = &info;
  outcome.checked_locally = &text;
  uic_bill_before_callback(outcome);
}

int32_t UicTimeOutProc::check_multi_text(UicBatchTextItem* text,
                                         KytSdkUicMultiTextResultItem* item) const {
  // The engine masks the string in its own buffer, so `text` must be a copy that may change. Door
  // level and word types keep their defaults here, unlike in answer_text().
  const auto check = [&](std::string* part) {
    return engine_.uic_check({.if_replace = true, .local_language = text->language_}, part->data());
  };
  UicVerdict found = check(&text->text_);
  *item = {.scene_id = text->scene_id_,
           .check_ret = found.result,
           .evil_type = 0,
           .evil_desc = "",
           .result_text = text->text_.c_str()};
  if (found.code != 0) {
    count(KytSdkStatId::kMultiTextChecksFailed, 1);
    SDK_LOG_LIMITED(kLogError, "UicTimeOutProc uic_check_msg failed, ret=%d", found.code);
    // A text that couldn't be judged must not pass as clean, but a result that is already worse is
    // kept. The return skips the title, the introduction and the statistic, and leaves evil_type
    // at 0.
    if (item->check_ret == KYT_SDK_UIC_CLEAN) item->check_ret = KYT_SDK_UIC_EVIL;
    return found.code;
  }

  // If a title or an introduction is dirty, or can't be judged, the game is told that the text is
  // evil, whatever the level of the word that was found.
  for (std::string* part : {&text->title_, &text->introduction_}) {
    if (*part->c_str() == '\0') continue;
    found = check(part);
    if (found.code == 0 && found.result == 0) continue;
    item->check_ret = KYT_SDK_UIC_EVIL;
    // One dirty part settles the verdict, so after a dirty title the introduction isn't checked.
    // The break still leads to the label and the statistic below, while the return for a failed
    // check skips both.
    if (found.code == 0) break;
    SDK_LOG_LIMITED(kLogError, "UicTimeOutProc uic_check_%s failed, ret=%d",
                    part == &text->title_ ? "title" : "introduction", found.code);
    return found.code;
  }
  item->evil_type = item->check_ret != 0 ? kLabelDirty : kLabelClean;
  report_uic_verdict_stat(item->check_ret, item->evil_type);
  return 0;
}

void UicTimeOutProc::answer_multi_text(UicUserInputInfo* input) const {
  MultiTextOutcome outcome = {
      .result = MultiTextOutcome::kTimeout, .status = kStatus, .input = input};
  const KytSdkUicResultInfo info = input->result_info();
  KytSdkUicCallbackInfo verdict;
  verdict.result_info = &info;
  // The checks mask this copy, so the input keeps the words as the player wrote them. Each item's
  // result_text points into the copy, so it must neither grow nor go away before the bill is
  // written.
  std::vector<UicBatchTextItem> masked = input->texts_;
  for (UicBatchTextItem& text : masked) {
    const int32_t i = verdict.item_count++;
    // A failure marks the whole verdict, but the loop goes on, so that the game gets an item for
    // each text.
    if (const int32_t result = check_multi_text(&text, &verdict.items[i]); result != 0) {
      SDK_LOG_LIMITED(kLogError, "proc_each_multi_text failed, i=%d ret=%d", i, result);
      report_local_failure(&verdict);
    }
  }
  outcome.steps.next();
  count(KytSdkStatId::kMultiTextTimeouts, verdict.result_code + 1);  // 1, or 3 after a failure
  executor_.do_callback(input, &verdict);
  outcome.steps.next();
  outcome.verdict = &verdict;
  uic_bill_multi_text_before_callback(outcome);
}

void UicTimeOutProc::answer_isolated(UicUserInputInfo* input) {
  const char* const account = input->account_.account_id_.account_;
  SDK_LOG_IF_ENABLED_(kLogInfo,
                      "[" SDK_FUNCTION_FORMAT
                      "][%s] UicIpIsolateHandler timeout: account:%s, text:%s, add time:%llu",
                      SDK_FUNCTION, input->req_id_, account, input->msg_.c_str(),
                      static_cast<unsigned long long>(input->msg_add_time_.to_usec()));
  StepTimes steps;
  // The verdict points to the member isolate_result_, which is used again for the next isolated
  // input. What the game reads through this pointer holds only until then.
  KytSdkUicCallbackInfo verdict = {.result_msg = "", .isolate_result = &isolate_result_};
  // The code is set by hand, without report_local_failure(), so result_msg stays empty here. The
  // callback and the bill follow in either case.
  if (const int32_t result = check_ip_isolate(engine_, *input, &isolate_result_); result != 0) {
    verdict.result_code = 2;
    count(KytSdkStatId::kTimeoutChecksFailed);
    SDK_LOG_LIMITED(kLogError, "account:%s|%s, check fail:%d, msg:%s", account, input->req_id_,
                    result, text_for_log(input->msg_.c_str()));
  }
  steps.next();
  executor_.do_callback(input, &verdict);
  steps.next();
  uic_bill_ipisolate_before_callback(*input, isolate_result_, steps);
}

}  // namespace kyt_sdk_impl
