#include "derivuz/kyt_sdk/uic/bill/text_bill.h"

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/request/text_result.h"

namespace kyt_sdk_impl {
namespace {

// A reply has 50 columns, a package 10, and a result 20. Most of them are empty, but keep the
// columns behind them in their places.
void add_reply(UicBillLine& line, const UicCheckBatchRsp* reply) {
  if (!reply) {
    line.empty(50);
    return;
  }
  const UicTextResult& found = text_result(*reply);
  line.text(reply->callbackdata_)
      .number(reply->err_code_)
      .text(reply->err_msg_)
      .text(reply->request_id_)
      .number(reply->text_result_cnt_)
      .number(found.check_ret_)
      .number(found.punish_type_)
      .number(found.evil_type_)
      .text(found.evil_desc_)
      .text(found.result_text_)
      .number(found.dirty_cnt_)
      .empty(39);
}

void add_package(UicBillLine& line, const SrcPkgCallback* package) {
  if (!package) {
    line.empty(10);
    return;
  }
  line.text(package->account_)
      .number(package->account_type_)
      .number(package->seq_)
      .number(package->channel_id_)
      .empty(6);
}

void add_result_info(UicBillLine& line, const KytSdkUicResultInfo* info) {
  if (!info) {
    line.empty(20);
    return;
  }
  line.text(info->account.account_)
      .number(info->dirty_level)
      .text(info->msg)
      .number(info->msg_len)
      .number(info->msg_result_flag)
      .number(info->callback_data_len)
      .empty(14);
}

const char* request_id_of(const TextOutcome& outcome) {
  if (outcome.input) return outcome.input->req_id_;
  return outcome.reply ? outcome.reply->request_id_ : "null request id";
}

}  // namespace

void uic_bill_send_src(const UicCheckReq& request, const KytSdkUicInputInfo& input, uint32_t seq,
                       int32_t send_result, const AccountRecord& player) {
  if (!KytSdkFramework::need_output_bill()) return;
  const UicCommHead& head = request.comm_head_;
  const UicAccount& sender = request.user_data_.send_account_;
  const UicTextItem& text = request.busi_data_.text_list_[0];
  UicBillLine(50431013, "send src succ", player)
      .text(head.request_id_)
      .number(seq)
      .text(std::to_string(send_result))
      .text(player.account_id_.account_)
      .number(head.app_id_)
      .number(head.check_type_)
      .text(head.event_time_)
      .number(head.scene_id_)
      .text(head.service_name_)
      .number(head.version_)
      .number(head.rsp_type_)
      .text(sender.account_)
      .number(sender.plat_id_)
      .number(sender.area_id_)
      .number(sender.channel_id_)
      .text(sender.role_id_)
      .number(sender.role_level_)
      .text(sender.role_name_)
      .number(sender.world_id_)
      .number(request.busi_data_.text_cnt_)
      .text(text.text_)
      .number(text.text_code_)
      .number(text.text_scene_)
      .number(text.text_language_)
      .text(text.punish_key_)
      .text(request.other_data_.callbackdata_)
      .text(request.other_data_.other_)
      .number(input.callback_data_len_)
      .number(input.reserve_buf_len_);
}

void uic_bill_before_callback(const TextOutcome& outcome) {
  if (!KytSdkFramework::need_output_bill()) return;
  UicBillLine line(50431014, "msg before callback",
                   billed_account(outcome.input, outcome.package, outcome.reply != nullptr));
  line.number(outcome.result)
      .text(outcome.status)
      .number(outcome.info ? outcome.info->msg_result_flag : 0)
      .text(request_id_of(outcome))
      .number(KytSdkFramework::get_uic_user_input_code())
      .waiting_time(outcome.input);
  if (outcome.checked_locally) {
    line.text(copy_for_bill(outcome.input->msg_))
        .text(copy_for_bill(outcome.checked_locally->bytes));
  } else {
    line.empty(2);
  }
  add_reply(line, outcome.reply);
  add_package(line, outcome.package);
  add_result_info(line, outcome.info);
  for (size_t step = 0; step < 5; ++step) line.number(outcome.steps[step]);
  line.number(0);  // unused
}

void uic_bill_name_check(const KytSdkUicNameCheckInfo& name, int32_t result,
                         const std::string& checked, const std::string& masked,
                         QOL_Time_Value start) {
  if (!KytSdkFramework::need_output_bill()) return;
  const uint32_t uin = uin_of_account(checked.c_str());  // of the name: there is no account
  const QOL_Time_Value end = QOL_OS::gettimeofday();
  const uint64_t duration = (end - start).to_usec();
  constexpr uint32_t kTextType = 1;
  UicBillLine(result == 0 ? 50431002 : 50431005, "name check bill", AccountRecord{})
      .uin(uin)
      .number(uin)
      .number(result)
      .text(checked)
      .text(masked)
      .text(result == 0 && name.if_replace_ ? masked : checked)  // what the game has now
      .number(name.msg_result_flag_)
      .number(start.to_msec())
      .number(end.to_msec())
      .number(duration)
      .number(get_time_bucket(duration))
      .text("")  // the account, its type, its platform and its channel
      .number(0)
      .number(0)
      .number(0)
      .number(name.msg_len_)
      .number(kTextType)
      .number(name.if_replace_)
      .number(0)
      .number(name.door_level_)
      .number(name.dirty_level_)
      .number(0);  // the language
}

}  // namespace kyt_sdk_impl
