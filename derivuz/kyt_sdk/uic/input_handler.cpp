#include "derivuz/kyt_sdk/uic/input_handler.h"

#include <chrono>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"
#include "derivuz/kyt_sdk/uic/backend/src_multi_text_handler.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/local/ip_isolate.h"
#include "derivuz/kyt_sdk/uic/message_statistics.h"
#include "derivuz/kyt_sdk/uic/request/request_id.h"

namespace kyt_sdk_impl {
namespace {

// What use_backend_check_ says. With any other value, texts wait as if the backend had been asked,
// but it isn't. Texts that are to be categorised are an exception: the backend is asked about them
// with every value but kLocalOnly.
enum CheckMode : uint32_t { kLocalOnly = 0, kBackend = 2 };

// When so many inputs wait, texts that are to be categorised are refused. Others are still taken.
constexpr int kMostInputsForCategories = 3000;

// How long a text waits that only the local engine judges.
constexpr std::chrono::milliseconds kLocalCheckDelay(10);

std::chrono::milliseconds backend_timeout() {
  return std::chrono::milliseconds(KytSdkFramework::get_uic_backend_check_timeout());
}

// Sends a request, and counts it by how long that took or by why it failed. If it fails or throws,
// the game isn't told: a text that waits for its verdict is checked locally.
template <class Send>
int32_t send_request(KytSdkStatId sent, KytSdkStatId failed, Send send) {
  const QOL_Time_Value start = QOL_OS::get_uptime();
  const int32_t result = guarded(send, -1);
  count_result(result, sent, failed, microseconds_since(start));
  return result;
}

}  // namespace

bool UicInputHandler::has_its_end(const KytSdkUicInputInfo& input) const {
  if (engine_.uic_dirty_check_length(input.msg_, input.msg_len_) == 0) return true;
  SDK_LOG_LIMITED(kLogError, "message does not end with 0");
  return false;
}

int32_t UicInputHandler::add(KytSdkUicInputInfo* input, UicCallbackType type,
                             std::chrono::milliseconds timeout) {
  uint32_t seq = 0;
  return pending_.add_user_input(input, type, timeout, &seq);
}

int32_t UicInputHandler::add_and_ask_backend(KytSdkUicInputInfo* input, UicCallbackType type) {
  uint32_t seq = 0;
  if (input->door_level_ == kReportOnlyDoorLevel) {
    seq = pending_.add_without_waiting(input);
  } else if (const int32_t result = pending_.add_user_input(input, type, backend_timeout(), &seq)) {
    return result;
  }
  const int32_t result =
      send_request(KytSdkStatId::kTextRequestsSent, KytSdkStatId::kTextRequestsFailed,
                   [&] { return SrcCheckHandler::handle_chat_user_input_src(*input, seq); });
  if (result != 0) {  // operators may search for either line
    SDK_LOG_LIMITED(kLogError, "handle chat user input src error, ret = %d", result);
    SDK_LOG_LIMITED(kLogError, "handle chat src error,ret: %d", result);
  }
  return 0;
}

int32_t UicInputHandler::handle_user_input_info(KytSdkUicInputInfo* input) {
  if (!has_its_end(*input)) return -1;
  const uint32_t mode = KytSdkFramework::get_uic_use_backend_check();
  if (mode == kLocalOnly) {
    SDK_LOG(kLogInfo, "msg len = %u, num = %zu, backend = %u", input->msg_len_,
            pending_.get_user_num(), mode);
    if (add(input, UicCallbackType::kText, kLocalCheckDelay) == 0) return 0;
    SDK_LOG_LIMITED(kLogError,
                    "fatal error, local check add user input failed, account=%s, msg = %s",
                    input->account_, text_for_log(input->msg_));
    return -1;
  }
  const int32_t result = mode == kBackend ? add_and_ask_backend(input, UicCallbackType::kText)
                                          : add(input, UicCallbackType::kText, backend_timeout());
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "add user input failed,ret: %d", result);
    return -3;
  }
  if (mode != kBackend) SDK_LOG_LIMITED(kLogError, "handle user input error, check = %u", mode);
  return 0;
}

int32_t UicInputHandler::handle_chat_user_category(KytSdkUicInputInfo* input) {
  if (!has_its_end(*input)) return -2;
  if (const size_t waiting = pending_.get_user_num(); waiting >= kMostInputsForCategories) {
    SDK_LOG_LIMITED(kLogError, "user num (%zu) >= %d", waiting, kMostInputsForCategories);
    return -3;
  }
  const uint32_t mode = KytSdkFramework::get_uic_use_backend_check();
  const bool local = input->msg_len_ == 0 || mode == kLocalOnly;
  if (local) SDK_LOG(kLogInfo, "msg len = %u, backend = %u", input->msg_len_, mode);
  const int32_t result = local ? add(input, UicCallbackType::kCategory, kLocalCheckDelay)
                               : add_and_ask_backend(input, UicCallbackType::kCategory);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "fail to add user input, ret: %d", result);
  return -4;
}

int32_t UicInputHandler::handle_user_multi_text_info(KytSdkUicInputInfo* input) {
  if (!input->multi_text_array_) {
    SDK_LOG_LIMITED(kLogError, "null ptr");
    return -1;
  }
  const uint32_t mode = KytSdkFramework::get_uic_use_backend_check();
  if (mode == kLocalOnly) {
    const int32_t result = add(input, UicCallbackType::kMultiText, kLocalCheckDelay);
    if (result == 0) return 0;
    SDK_LOG_LIMITED(kLogError, "add user input failed, ret: %d, backend_checkout_type=%u", result,
                    mode);
    return -3;
  }
  uint32_t seq = 0;
  int32_t result =
      pending_.add_user_input(input, UicCallbackType::kMultiText, backend_timeout(), &seq);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "add user input failed, ret: %d", result);
    return -3;
  }
  if (mode != kBackend) {
    SDK_LOG_LIMITED(kLogError, "handle multi text input error, check = %u", mode);
    return 0;
  }
  result =
      send_request(KytSdkStatId::kMultiTextRequestsSent, KytSdkStatId::kMultiTextRequestsFailed,
                   [&] { return SrcMultiTextHandler::handle_multi_text_input_src(*input, seq); });
  if (result != 0)
    SDK_LOG_LIMITED(kLogError, "handle_multi_text_input_src error, ret = %d", result);
  return 0;
}

int32_t UicInputHandler::handle_user_input_info_ip_isolate(KytSdkUicInputInfo* input) {
  if (!has_its_end(*input)) return -1;
  const int32_t result = add(input, UicCallbackType::kIsolated, kLocalCheckDelay);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "add user input failed,ret: %d", result);
  return -3;
}

int32_t UicInputHandler::handle_local_check_ip_isolate(KytSdkUicInputInfo* input) {
  if (!has_its_end(*input)) return -1;
  if (!input->result_handler_) {
    SDK_LOG_LIMITED(kLogError, "result handler cast fail");
    return -1;
  }
  gen_request_id(account_of(*input), ++isolated_checks_, input->req_id_);
  return answer_isolated_at_once(engine_, *input);
}

// The loops here and below end when the library is released: by a callback, or by another thread,
// which waits for this pass.
void UicInputHandler::expire_user_input() {
  pending_.begin_pass();
  const QOL_Time_Value now = QOL_OS::get_uptime();  // texts that come during the pass aren't due
  uint32_t expired = 0;
  for (; KytSdkFramework::if_init_succ(); ++expired) {
    const auto input = pending_.take_due(now);
    if (!input) break;
    // The answer to several texts at once needs memory. If there is none, the chat lines behind
    // them are answered all the same, since they need no memory.
    guarded([&] { answer_locally_(input.get()); });
  }
  if (pending_.is_full()) force_expire_when_full();
  if (expired == 0) return;
  SDK_LOG_LIMITED(kLogInfo, "cost = %llu, expire %u user, cur_time = %u, time_out_time = %lld",
                  static_cast<unsigned long long>((QOL_OS::get_uptime() - now).to_msec()), expired,
                  static_cast<uint32_t>(now.to_msec()),
                  static_cast<long long>(now.to_msec() - backend_timeout().count()));
}

void UicInputHandler::force_expire_when_full() {
  const QOL_Time_Value start = QOL_OS::get_uptime();
  const size_t waiting = pending_.get_user_num();
  count(KytSdkStatId::kPendingTextsFull);
  SDK_LOG_BARE_LIMITED(
      kLogError, "user info in hash table is full, triger force expire, before expire size:%zu",
      waiting);
  // This makes room for more than one text, so that the next pass need not do the same. But it
  // answers no more texts than wait now: otherwise the pass would not end if new texts came as fast
  // as others are answered.
  const size_t wanted_room = KytSdkFramework::get_force_expire_user_input_num();
  size_t room = 0;
  size_t expired = 0;
  for (; expired < waiting && KytSdkFramework::if_init_succ(); ++expired) {
    if (!pending_.is_full() && ++room >= wanted_room) break;
    const auto input = pending_.take_first();
    if (!input) break;
    // If this throws, the pass ends. It could not go on, since take_first() would return the same
    // input again.
    answer_locally_(input.get());
  }
  SDK_LOG_BARE_LIMITED(
      kLogError, "after force expire, hash table size:%zu, time costs :%d ms, expire_num=%zu",
      pending_.get_user_num(), static_cast<int>((QOL_OS::get_uptime() - start).to_msec()), expired);
}

}  // namespace kyt_sdk_impl
