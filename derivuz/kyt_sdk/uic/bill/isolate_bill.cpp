#include "derivuz/kyt_sdk/uic/bill/isolate_bill.h"

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kCheckedAtOnce = 504310588;  // nine digits, although most kinds have eight
void add_entry(UicBillLine& line, const UicIpIsolateEntryResult& entry) {
  line.text(entry.name).number(entry.result_flag).number(entry.value).text("").text(entry.text);
  line.blank();
}

void add_entries(UicBillLine& line, const UicIpIsolateResult& result) {
  add_entry(line, result.default_result);
  for (uint32_t i = 0; i < result.topic_count; ++i) add_entry(line, result.topics[i]);
}

}  // namespace

void uic_bill_ipisolate_local_check(const KytSdkUicInputInfo& input,
                                    const UicIpIsolateResult& result, int32_t answer,
                                    QOL_Time_Value start) {
  if (!KytSdkFramework::need_output_bill()) return;
  AccountRecord account = account_of(input);
  account.channel_id_ = input.area_id_;  // this kind of bill shows the area as the channel
  UicBillLine line(kCheckedAtOnce, "ipisolate local check", account);
  line.number(KytSdkFramework::get_uic_user_input_code())
      .text(std::to_string(answer))
      .text(answer == 0 ? "ipisolate local check succ" : "ipisolate local check fail")
      .number((QOL_OS::get_uptime() - start).to_usec())
      .blank()
      .text(input.msg_)
      .text(result.request_id)
      .number(result.error_code)
      .text(result.error_msg)
      .number(result.topic_count);
  add_entries(line, result);
}

void uic_bill_ipisolate_before_callback(const UicUserInputInfo& input,
                                        const UicIpIsolateResult& result, const StepTimes& steps) {
  if (!KytSdkFramework::need_output_bill()) return;
  UicBillLine line(50431057, "ipisolate msg before callback", input.account_);
  line.number(KytSdkFramework::get_uic_user_input_code())
      .number(TextOutcome::kTimeout)
      .text("ipisolate src timeout, local result")
      .waiting_time(&input)
      .number(steps[0])
      .number(steps[1])
      .number(steps[2])
      .blank()
      .blank()
      .text(input.req_id_)
      .number(input.callback_data_.size())
      .number(result.error_code)
      .text(result.error_msg)
      .text(result.request_id)
      .number(result.topic_count)
      .blank()
      .text(input.msg_);
  add_entries(line, result);
}

}  // namespace kyt_sdk_impl
