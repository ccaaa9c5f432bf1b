/*
 * Turns the outcome of a client's message into statistics. count_client_msg() chooses a pair of
 * ids by the message type, and count_result() then counts a success by its time bucket or a
 * failure by its code. Category and ready messages are counted only when they fail, with neither
 * time nor code.
 */
#include "derivuz/kyt_sdk/uic/message_statistics.h"

#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"

namespace kyt_sdk_impl {

void count_result(int32_t result, KytSdkStatId done, KytSdkStatId failed, uint64_t duration) {
  if (result == 0) {
    count(done, get_time_bucket(duration));
  } else {
    count(failed, result);
  }
}

void count_client_msg(const UicClientMsg& message, int32_t result, uint64_t microseconds) {
  const auto count_as = [&](KytSdkStatId taken, KytSdkStatId refused) {
    count_result(result, taken, refused, microseconds / 1000);
  };
  switch (message.type) {
    case UicMsgType::kName:
      // Names are timed in microseconds, the types that use count_as() in whole milliseconds: 2500
      // µs goes in as 2500 here, but as 2 there. The verdict is counted even if the check failed.
      count_result(result, KytSdkStatId::kNamesChecked, KytSdkStatId::kNamesFailed, microseconds);
      count(KytSdkStatId::kNameVerdicts,
            static_cast<const KytSdkUicNameCheckInfo*>(message.record)->msg_result_flag_);
      break;
    case UicMsgType::kText:
    case UicMsgType::kChat:
      count_as(KytSdkStatId::kTextsTaken, KytSdkStatId::kTextsRefused);
      break;
    case UicMsgType::kCategory:
      if (result != 0) count(KytSdkStatId::kCategoryTextsRefused);
      break;
    case UicMsgType::kReady:
      if (result != 0) count(KytSdkStatId::kReadyQuestionsFailed);
      break;
    case UicMsgType::kMultiText:
      count_as(KytSdkStatId::kMultiTextsTaken, KytSdkStatId::kMultiTextsRefused);
      break;
    case UicMsgType::kIsolated:
    case UicMsgType::kIsolatedV5Ex:
    case UicMsgType::kIsolatedV4:
      count_as(KytSdkStatId::kIsolatedTaken, KytSdkStatId::kIsolatedRefused);
      break;
    case UicMsgType::kIsolatedLocal:
    case UicMsgType::kIsolatedV5ExLocal:
    case UicMsgType::kIsolatedV4Local:
      count_as(KytSdkStatId::kIsolatedChecked, KytSdkStatId::kIsolatedFailed);
      break;
  }
}

}  // namespace kyt_sdk_impl
