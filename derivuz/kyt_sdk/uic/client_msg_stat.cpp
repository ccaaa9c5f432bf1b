/*
 * Counts the outcome of a message under statistics chosen by its type. For names, texts and the
 * isolated checks, a success is counted with a time bucket, and a failure under another statistic
 * with the result code as its value. Category texts and ready questions are counted only when they
 * fail, without a value.
 */
#include "derivuz/kyt_sdk/uic/client_msg_stat.h"

#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/input_info.h"

namespace kyt_sdk_impl {

void count_client_msg(const UicClientMsg& message, int32_t result, uint64_t microseconds) {
  const auto count_result = [&](KytSdkStatId taken, KytSdkStatId refused) {
    // The division drops fractions: 2500 microseconds go to get_time_bucket as 2, and anything
    // below 1000 as 0.
    result == 0 ? count(taken, get_time_bucket(microseconds / 1000)) : count(refused, result);
  };
  switch (message.type) {
    case UicMsgType::kName:
      // Names are bucketed by microseconds, not milliseconds as in count_result.
      result == 0 ? count(KytSdkStatId::kNamesChecked, get_time_bucket(microseconds))
                  : count(KytSdkStatId::kNamesFailed, result);
      // Counted whatever the result is, so a name's record must be readable after a failure, too.
      count(KytSdkStatId::kNameVerdicts,
            static_cast<const KytSdkUicNameCheckInfo*>(message.record)->msg_result_flag_);
      break;
    case UicMsgType::kText:
    case UicMsgType::kChat:
      count_result(KytSdkStatId::kTextsTaken, KytSdkStatId::kTextsRefused);
      break;
    case UicMsgType::kCategory:
      if (result != 0) count(KytSdkStatId::kCategoryTextsRefused);
      break;
    case UicMsgType::kReady:
      if (result != 0) count(KytSdkStatId::kReadyQuestionsFailed);
      break;
    case UicMsgType::kMultiText:
      count_result(KytSdkStatId::kMultiTextsTaken, KytSdkStatId::kMultiTextsRefused);
      break;
    case UicMsgType::kIsolated:
    case UicMsgType::kIsolatedV5Ex:
    case UicMsgType::kIsolatedV4:
      count_result(KytSdkStatId::kIsolatedTaken, KytSdkStatId::kIsolatedRefused);
      break;
    case UicMsgType::kIsolatedLocal:
    case UicMsgType::kIsolatedV5ExLocal:
    case UicMsgType::kIsolatedV4Local:
      count_result(KytSdkStatId::kIsolatedChecked, KytSdkStatId::kIsolatedFailed);
      break;
  }
}

}  // namespace kyt_sdk_impl
