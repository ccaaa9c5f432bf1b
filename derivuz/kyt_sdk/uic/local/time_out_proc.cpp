#include "derivuz/kyt_sdk/uic/local/time_out_proc.h"

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/bill/isolate_bill.h"
#include "derivuz/kyt_sdk/uic/bill/multi_text_bill.h"
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/local/ip_isolate.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kLocalCheckFailed = 2;
constexpr char kLocalCheckFailedText[] = "backend timeout and local check error";
constexpr char kStatus[] = "src timeout, local result";

// Games can have a verdict that the backend didn't give told apart.
uint32_t reported_flag(uint32_t result) {
  return result <= 2 && KytSdkFramework::if_return_timeout_err_code() ? result + 10 : result;
}

void fail(KytSdkUicCallbackInfo* verdict) {
  verdict->result_code = kLocalCheckFailed;
  verdict->result_msg = kLocalCheckFailedText;
}

}  // namespace

void UicTimeOutProc::operator()(UicUserInputInfo* input) const {
  const uint64_t elapsed = (QOL_OS::gettimeofday() - input->msg_add_time_).to_msec();
  count(KytSdkStatId::kTimeoutDelays, elapsed / 100 * 100);
  count(KytSdkStatId::kInputsTimedOut);
  count(KytSdkStatId::kTimeoutTimes, get_time_bucket(elapsed));
  SDK_LOG_PLAYER_LIMITED(kLogInfo, input->input_.account_, "%s is checked locally after %llu ms",
                         input->ticket_.req_id.c_str(), static_cast<unsigned long long>(elapsed));

  switch (input->uic_callback_type_) {
    case UicCallbackType::kMultiText:
      return answer_multi_text(input);
    case UicCallbackType::kIsolated:
      return answer_isolated(*input);
    default:
      return answer_text(input);
  }
}

void UicTimeOutProc::answer_text(UicUserInputInfo* input) const {
  TextOutcome outcome = {.result = TextOutcome::kTimeout, .status = kStatus, .input = input};
  outcome.checked = copy_for_bill(input->input_.msg_);
  const UicVerdict found =
      engine_.uic_check({.door_level = static_cast<int32_t>(input->input_.door_level_),
                         .if_replace = true,
                         .local_language = input->input_.language_,
                         .word_types = get_isolation_word_types()},
                        input->input_.msg_);
  outcome.steps.next();
  KytSdkUicResultInfo info = input->result_info();
  info.msg_result_flag = reported_flag(found.result);
  info.dirty_level = found.level;
  info.msg_len = static_cast<uint32_t>(found.length);

  KytSdkUicCallbackInfo verdict;
  verdict.callback_type = input->uic_callback_type_;
  verdict.result_info = &info;
  verdict.label = found.result != 0 ? kLabelDirty : kLabelClean;
  if (found.code != 0) {
    count(KytSdkStatId::kTimeoutChecksFailed);
    fail(&verdict);
  }
  report_uic_verdict_stat(info.msg_result_flag, verdict.label);
  count(KytSdkStatId::kTimeoutVerdicts, info.msg_result_flag);
  executor_.do_callback(&verdict);
  outcome.steps.next();
  outcome.info = &info;
  uic_bill_before_callback(outcome);
}

// False when a part could not be judged.
bool UicTimeOutProc::check_multi_text(UicBatchTextItem* text,
                                      KytSdkUicMultiTextResultItem* item) const {
  const auto check = [&](std::string* part) {
    return engine_.uic_check({.if_replace = true, .local_language = text->language_}, part->data());
  };
  UicVerdict found = check(&text->text_);
  item->scene_id = text->scene_id_;
  item->check_ret = found.result;
  item->evil_desc = "";
  item->result_text = text->text_.c_str();

  // A dirty title or introduction makes the text dirty too.
  for (std::string* part : {&text->title_, &text->introduction_}) {
    if (found.code != 0) break;
    if (*part->c_str() == '\0') continue;
    found = check(part);
    if (found.code == 0 && found.result != 0) {
      item->check_ret = 1;
      break;
    }
  }
  if (found.code != 0) {
    count(KytSdkStatId::kMultiTextChecksFailed, 1);
    return false;
  }
  item->evil_type = item->check_ret != 0 ? kLabelDirty : kLabelClean;
  report_uic_verdict_stat(item->check_ret, item->evil_type);
  return true;
}

void UicTimeOutProc::answer_multi_text(UicUserInputInfo* input) const {
  MultiTextOutcome outcome = {
      .result = MultiTextOutcome::kTimeout, .status = kStatus, .input = input};
  const KytSdkUicResultInfo info = input->result_info();
  KytSdkUicCallbackInfo verdict;
  verdict.callback_type = input->uic_callback_type_;
  verdict.result_info = &info;
  for (UicBatchTextItem& text : input->texts_) {
    if (!check_multi_text(&text, &verdict.items[verdict.item_count++])) fail(&verdict);
  }
  outcome.steps.next();
  count(KytSdkStatId::kMultiTextTimeouts, verdict.result_code + 1);
  executor_.do_callback(&verdict);
  outcome.steps.next();
  outcome.verdict = &verdict;
  uic_bill_multi_text_before_callback(outcome);
}

void UicTimeOutProc::answer_isolated(const UicUserInputInfo& input) const {
  StepTimes steps;
  UicIpIsolateResult result;
  KytSdkUicCallbackInfo verdict;
  verdict.result_msg = "";
  verdict.callback_type = input.uic_callback_type_;
  verdict.isolate_result = &result;
  if (check_ip_isolate(engine_, input.input_, input.ticket_.req_id.c_str(), &result) != 0) {
    verdict.result_code = kLocalCheckFailed;
    count(KytSdkStatId::kTimeoutChecksFailed);
  }
  steps.next();
  executor_.do_callback(&verdict);
  steps.next();
  uic_bill_ipisolate_before_callback(input, result, steps);
}

}  // namespace kyt_sdk_impl
