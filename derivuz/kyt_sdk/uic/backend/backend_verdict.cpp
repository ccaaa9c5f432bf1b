/*
 * Turns a backend reply into the verdict that the game's callback receives, for one text or for
 * several. Both paths count how long the reply took, then ask whether it judged enough; if not,
 * answer_locally_ takes over the input and nothing more happens here. Otherwise the verdict is
 * filled, given to the executor, and then billed. Verdicts point into the reply and into locals,
 * so these must last until the callback is done.
 */
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"

#include <cstring>
#include <utility>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/backend/judged_text.h"
#include "derivuz/kyt_sdk/uic/bill/multi_text_bill.h"
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/request/text_result.h"

namespace kyt_sdk_impl {
namespace {

uint32_t reply_time_bucket(const UicUserInputInfo& input) {
  return get_time_bucket((QOL_OS::gettimeofday() - input.msg_add_time_).to_msec());
}

// If the reply has an error code, only a dirty result counts. A clean one may be just an empty
// record.
bool has_judged(const UicCheckBatchRsp& reply) {
  // The count is tested first, so text_result() isn't asked for a result that isn't there. With
  // err_code_ 5, a result whose check_ret_ is 1 counts, and one with 0 is left to the local
  // engine.
  return reply.text_result_cnt_ > 0 && (reply.err_code_ == 0 || text_result(reply).check_ret_ == 1);
}

// The evil text isn't copied but stays in the reply, and its length includes the NUL: "bad" gives
// 4.
void report_category(const UicTextResult& found, KytSdkUicCallbackInfo* verdict) {
  verdict->msg_judge_category = found.evil_type_ == kLabelClean ? 0 : found.evil_type_;
  verdict->evil_len = static_cast<uint16_t>(strlen(found.result_text_) + 1);
  verdict->evil = found.result_text_;
}

}  // namespace

void BackendVerdicts::on_recv_check_src_result(const UicCheckBatchRsp& reply,
                                               const SrcPkgCallback& package,
                                               UicUserInputInfo* input) const {
  count(KytSdkStatId::kTextReplyTimes, reply_time_bucket(*input));
  if (!has_judged(reply)) return answer_locally_(input);

  TextOutcome outcome = {.result = TextOutcome::kBackendDirty,
                         .status = "use src result",
                         .input = input,
                         .reply = &reply,
                         .package = &package};
  const UicTextResult& found = text_result(reply);
  // The verdict holds a pointer to the text's info, so what found_clean() or found_dirty() changes
  // later shows in it without a copy.
  JudgedText text(engine_, *input);
  KytSdkUicCallbackInfo verdict = {
      .result_info = &text.info(), .label = found.evil_type_, .check_desc = found.evil_desc_};

  if (found.check_ret_ != 1) {
    outcome.result = TextOutcome::kBackendClean;
    outcome.status = "src legal, local result";
    if (!text.found_clean()) report_local_failure(&verdict);
    // A dirty finding of the local engine overrules the backend's label for the whole text.
    if (text.info().msg_result_flag != 0) {  // the backend has described the text as clean
      verdict.label = kLabelDirty;
      verdict.check_desc = "";
    }
    count(KytSdkStatId::kBackendFoundClean, text.info().msg_result_flag);
  } else if (input->uic_callback_type_ == UicCallbackType::kCategory) {
    // Neither found_clean() nor found_dirty() runs here, so the text goes back unmasked beside its
    // category.
    report_category(found, &verdict);
  } else {
    text.found_dirty(found);
    count(KytSdkStatId::kBackendFoundDirty);
  }
  outcome.steps.next();
  report_uic_verdict_stat(text.info().msg_result_flag, verdict.label);
  executor_.do_callback(input, &verdict);
  outcome.steps.next();
  outcome.info = &text.info();
  // Runs after the callback in spite of its name. The outcome points to the text's info, which is
  // still alive here.
  uic_bill_before_callback(outcome);
}

void BackendVerdicts::on_recv_check_src_multi_test_result(
    const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply, const SrcPkgCallback& package,
    UicUserInputInfo* input) const {
  count(KytSdkStatId::kMultiTextReplyTimes, reply_time_bucket(*input));
  // Compares the signed and the unsigned size by value. Two results for three texts send the whole
  // input to the local engine, but if the reply has an error code, it goes to the game as it is.
  const bool some_left_out = std::cmp_less(reply.batch_result__size(), input->texts_.size());
  if (some_left_out && reply.err_code_() == 0) return answer_locally_(input);

  MultiTextOutcome outcome = {.result = MultiTextOutcome::kBackend,
                              .status = "use src result",
                              .input = input,
                              .reply = &reply,
                              .package = &package};
  const KytSdkUicResultInfo info = input->result_info();
  KytSdkUicCallbackInfo verdict;
  verdict.result_info = &info;
  if (reply.err_code_() != 0) {
    // The game gets 1 whatever the backend's code was; only the message tells more.
    verdict.result_code = 1;
    QOL_LIB::bounded_strcpy(verdict.result_msg, reply.err_msg_().c_str());
  }
  for (const auto& result : reply.batch_result_()) {
    KytSdkUicMultiTextResultItem& item = verdict.items[verdict.item_count++];
    item.scene_id = result.scene_id_();
    item.check_ret = result.check_ret_();
    item.evil_type = result.evil_type_();
    item.evil_desc = result.evil_desc_().c_str();
    item.result_text = result.result_text_().c_str();
  }
  executor_.do_callback(input, &verdict);
  outcome.steps.next();
  uic_bill_multi_text_before_callback(outcome);
}

}  // namespace kyt_sdk_impl
