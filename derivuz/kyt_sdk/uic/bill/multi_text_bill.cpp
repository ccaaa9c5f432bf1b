#include "derivuz/kyt_sdk/uic/bill/multi_text_bill.h"

#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl {
namespace {

void add_package(UicBillLine& line, const SrcPkgCallback* package) {
  if (!package) {
    line.empty(4);
    return;
  }
  line.number(package->seq_)
      .number(package->channel_id_)
      .text(package->account_)
      .number(package->account_type_);
}

void add_player(UicBillLine& line, const UicUserInputInfo* input) {
  if (!input) {
    line.empty(8);
    return;
  }
  const AccountRecord& account = input->account_;
  line.text(account.account_id_.account_)
      .number(account.account_id_.account_type_)
      .number(account.plat_id_)
      .number(account.game_id_)
      .number(account.world_id_)
      .number(account.channel_id_)
      .number(account.role_id_)
      .number(input->callback_data_.size());
}

void add_reply(UicBillLine& line, const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply) {
  line.number(reply.err_code_())
      .text(reply.err_msg_())
      .text(reply.request_id_())
      .text(reply.callback_data_());
  for (const auto& result : reply.batch_result_()) {
    line.number(result.check_ret_())
        .number(result.evil_type_())
        .number(result.scene_id_())
        .text(result.evil_desc_())
        .text(result.result_text_())
        .blank();
  }
}

void add_verdict(UicBillLine& line, const KytSdkUicCallbackInfo& verdict) {
  line.number(verdict.result_code).text(verdict.result_msg).empty(2);
  for (int32_t i = 0; i < verdict.item_count; ++i) {
    const KytSdkUicMultiTextResultItem& item = verdict.items[i];
    line.number(item.check_ret)
        .number(item.evil_type)
        .number(item.scene_id)
        .text(item.evil_desc)
        .text(item.result_text)
        .blank();
  }
}

void add_texts(UicBillLine& line, const UicUserInputInfo& input) {
  for (const UicBatchTextItem& text : input.texts_) {
    line.text(text.text_)
        .text(text.title_)
        .text(text.introduction_)
        .number(text.scene_id_)
        .number(text.language_);
  }
}

}  // namespace

void uic_bill_send_multi_text(const sec_pb_proto::SdkUicBatchMultiTextReqV5& request, uint32_t seq,
                              int32_t send_result, const AccountRecord& player) {
  if (!KytSdkFramework::need_output_bill()) return;
  const auto& head = request.comm_head_();
  const auto& sender = request.account_().send_account_();
  UicBillLine line(50431044, "send src_multi_text succ", player);
  line.text(head.request_id_())
      .number(seq)
      .text(std::to_string(send_result))
      .text(player.account_id_.account_)
      .number(head.app_id_())
      .text(head.sdk_version_())
      .text(head.busi_name_())
      .number(head.rsp_type_())
      .text(head.event_time_())
      .number(sender.account_type_())
      .text(sender.account_())
      .number(sender.plat_id_())
      .number(sender.area_id_())
      .number(sender.world_id_())
      .number(static_cast<uint32_t>(sender.role_id_()))
      .number(sender.channel_id_())
      .text(sender.role_name_())
      .text(request.other_data_().callback_data_())
      .number(request.busi_data_().text_code_());
  for (const auto& text : request.busi_data_().multi_data_()) {
    line.text(text.text_())
        .text(text.title_())
        .text(text.introduction_())
        .number(text.scene_id_())
        .number(text.language_())
        .text(text.extra_data_())
        .blank();
  }
}

void uic_bill_multi_text_before_callback(const MultiTextOutcome& outcome) {
  if (!KytSdkFramework::need_output_bill()) return;
  UicBillLine line(50431045, "multi_text msg before callback",
                   billed_account(outcome.input, outcome.package, outcome.reply != nullptr));
  line.number(KytSdkFramework::get_uic_user_input_code())
      .number(outcome.result)
      .text(outcome.status)
      .waiting_time(outcome.input)
      .number(outcome.steps[0])
      .number(outcome.steps[1])
      .number(outcome.steps[2])
      .blank();
  add_package(line, outcome.package);
  line.blank();
  add_player(line, outcome.input);
  line.blank();
  if (outcome.reply) {
    add_reply(line, *outcome.reply);
  } else if (outcome.verdict) {
    add_verdict(line, *outcome.verdict);
  }
  line.blank();
  if (!outcome.input) return;
  if (!outcome.reply) line.text(outcome.input->req_id_);
  add_texts(line, *outcome.input);
}

}  // namespace kyt_sdk_impl
