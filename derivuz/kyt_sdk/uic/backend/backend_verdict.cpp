#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"

#include <cstring>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/backend/text_conversion.h"
#include "derivuz/kyt_sdk/uic/backend/text_result.h"
#include "derivuz/kyt_sdk/uic/bill/multi_text_bill.h"
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kBackendLevel = 10;
constexpr uint32_t kNoCategory = 100;

uint32_t time_since_request(const UicUserInputInfo& input) {
  return get_time_bucket((QOL_OS::gettimeofday() - input.msg_add_time_).to_msec());
}

void report_dirty(const UicTextResult& found, UicUserInputInfo* input, KytSdkUicResultInfo* info) {
  info->msg_result_flag = found.punish_type_ == 1 ? 1 : 2;
  info->msg_len =
      replace_game_text(get_text_encoding(), found.result_text_, input->input_.msg_) + 1;
}

void report_category(const UicTextResult& found, KytSdkUicCallbackInfo* verdict) {
  verdict->msg_judge_category = found.evil_type_ == kNoCategory ? 0 : found.evil_type_;
  verdict->evil_len = static_cast<uint16_t>(strlen(found.result_text_) + 1);
  verdict->evil = found.result_text_;
}

// The backend gets no more than the beginning of a long text: a dirty word could hide behind it.
bool is_partly_judged(const UicUserInputInfo& input) {
  return UserText::length(get_text_encoding(), input.input_.msg_) >= sizeof(UicTextItem::text_);
}

bool needs_local_check(const UicEngineMgr& engine, const UicUserInputInfo& input) {
  if (KytSdkFramework::if_need_check_local_sense_word()) return engine.is_main_engine_ready();
  return is_partly_judged(input) && engine.get_engine_word_num() > 0;
}

// What the backend let pass may still hold words of the game's own vocabulary.
void check_again(const UicEngineMgr& engine, UicUserInputInfo* input, KytSdkUicResultInfo* info) {
  info->dirty_level = 0;
  if (!needs_local_check(engine, *input)) return;
  const uint32_t configured_level = KytSdkFramework::get_uic_check_door_level();
  const uint32_t level = configured_level != 0 ? configured_level : input->input_.door_level_;
  const UicVerdict found = engine.uic_check({.door_level = static_cast<int32_t>(level),
                                             .if_replace = true,
                                             .local_language = input->input_.language_},
                                            input->input_.msg_);
  if (found.code != 0)
    SDK_LOG_LIMITED(kLogError, "return normal, dirty check err, ret|%d", found.code);
  info->msg_result_flag = found.result;
  info->dirty_level = found.level;
  info->msg_len = static_cast<uint32_t>(found.length);
}

}  // namespace

void on_recv_check_src_result(const UicCheckBatchRsp& reply, const SrcPkgCallback& package,
                              const UicEngineMgr& engine, const UicCallbackExecutor& executor,
                              UicUserInputInfo* input) {
  TextOutcome outcome = {.result = TextOutcome::kBackendDirty,
                         .status = "use src result",
                         .input = input,
                         .reply = &reply,
                         .package = &package};
  count(KytSdkStatId::kTextReplyTimes, time_since_request(*input));
  const UicTextResult& found = text_result(reply);

  KytSdkUicResultInfo info = input->result_info();
  info.dirty_level = kBackendLevel;
  KytSdkUicCallbackInfo verdict;
  verdict.callback_type = input->uic_callback_type_;
  verdict.result_info = &info;
  verdict.label = found.evil_type_;
  verdict.check_desc = found.evil_desc_;

  if (found.check_ret_ != 1) {
    outcome.result = TextOutcome::kBackendClean;
    outcome.status = "src legal, local result";
    check_again(engine, input, &info);
    count(KytSdkStatId::kBackendFoundClean, info.msg_result_flag);
  } else {
    count(KytSdkStatId::kBackendFoundDirty);
    if (input->uic_callback_type_ == UicCallbackType::kCategory) {
      report_category(found, &verdict);
    } else {
      report_dirty(found, input, &info);
    }
  }
  outcome.steps.next();
  report_uic_verdict_stat(info.msg_result_flag, verdict.label);
  executor.do_callback(&verdict);
  outcome.steps.next();
  outcome.info = &info;
  uic_bill_before_callback(outcome);
}

void on_recv_check_src_multi_test_result(const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply,
                                         const SrcPkgCallback& package,
                                         const UicCallbackExecutor& executor,
                                         const UicUserInputInfo& input) {
  MultiTextOutcome outcome = {.result = MultiTextOutcome::kBackend,
                              .status = "use src result",
                              .input = &input,
                              .reply = &reply,
                              .package = &package};
  count(KytSdkStatId::kMultiTextReplyTimes, time_since_request(input));
  const KytSdkUicResultInfo info = input.result_info();
  KytSdkUicCallbackInfo verdict;
  verdict.callback_type = input.uic_callback_type_;
  verdict.result_info = &info;
  if (reply.err_code_() != 0) {
    verdict.result_code = 1;
    verdict.result_msg = reply.err_msg_().c_str();
  }
  for (const auto& result : reply.batch_result_()) {
    KytSdkUicMultiTextResultItem& item = verdict.items[verdict.item_count++];
    item.scene_id = result.scene_id_();
    item.check_ret = result.check_ret_();
    item.evil_type = result.evil_type_();
    item.evil_desc = result.evil_desc_().c_str();
    item.result_text = result.result_text_().c_str();
  }
  executor.do_callback(&verdict);
  outcome.steps.next();
  uic_bill_multi_text_before_callback(outcome);
}

}  // namespace kyt_sdk_impl
