// The bills of texts that were checked for each topic.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/bill/bill_line.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {

// For a text that was checked at once. `answer` is what the result handler returned, and `start` an
// uptime.
void uic_bill_ipisolate_local_check(const KytSdkUicInputInfo& input,
                                    const UicIpIsolateResult& result, int32_t answer,
                                    QOL_Time_Value start);

// For a text that waited. Called after the callback, like uic_bill_before_callback() in
// text_bill.h.
void uic_bill_ipisolate_before_callback(const UicUserInputInfo& input,
                                        const UicIpIsolateResult& result, const StepTimes& steps);

}  // namespace kyt_sdk_impl
