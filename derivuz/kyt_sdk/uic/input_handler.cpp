#include "derivuz/kyt_sdk/uic/input_handler.h"

#include <chrono>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/backend/request_id.h"
#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"
#include "derivuz/kyt_sdk/uic/backend/src_multi_text_handler.h"
#include "derivuz/kyt_sdk/uic/bill/isolate_bill.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"
#include "derivuz/kyt_sdk/uic/local/ip_isolate.h"

namespace kyt_sdk_impl {
namespace {

// What use_backend_check_ says. With any other value texts wait as for the backend, but it
// isn't asked.
enum CheckMode : uint32_t { kLocalOnly = 0, kBackend = 2 };

// Categorised texts leave room for the others.
constexpr size_t kMostInputsForCategories = 3000;

constexpr std::chrono::milliseconds kLocalCheckDelay(10);

std::chrono::milliseconds backend_timeout() {
  return std::chrono::milliseconds(KytSdkFramework::get_uic_backend_check_timeout());
}

// Counts a request by how long it took to send, or by why it wasn't. One that fails changes nothing
// for the game: the text is checked locally.
template <class Send>
void count_request(KytSdkStatId sent, KytSdkStatId failed, Send send) {
  const QOL_Time_Value start = QOL_OS::get_uptime();
  const int32_t result = send();
  if (result == 0) {
    count(sent, get_time_bucket((QOL_OS::get_uptime() - start).to_usec()));
  } else {
    SDK_LOG_LIMITED(kLogError, "handle src error, ret = %d", result);
    count(failed, result);
  }
}

}  // namespace

bool UicInputHandler::has_its_end(const KytSdkUicInputInfo& input) const {
  if (engine_.uic_dirty_check_length(input.msg_, input.msg_len_) == 0) return true;
  SDK_LOG_LIMITED(kLogError, "message does not end with 0");
  return false;
}

int32_t UicInputHandler::handle_local_check_ip_isolate(const KytSdkUicInputInfo& input) {
  if (!has_its_end(input)) return -1;
  if (!input.result_handler_) {
    SDK_LOG_LIMITED(kLogError, "result handler cast fail");
    return -1;
  }
  const QOL_Time_Value start = QOL_OS::get_uptime();
  const std::string request_id = gen_request_id(input.account_, ++isolated_checks_);
  UicIpIsolateResult result;
  KytSdkUicCallbackInfo verdict;
  verdict.callback_type = UicCallbackType::kIsolated;
  verdict.isolate_result = &result;
  const int32_t failure = check_ip_isolate(engine_, input, request_id.c_str(), &result);
  if (failure != 0) {
    verdict.result_code = 2;
    count(KytSdkStatId::kIsolatedCheckFailed);
  }
  const int32_t answer = input.result_handler_->handler(verdict);
  if (answer != 0) SDK_LOG_LIMITED(kLogError, "result handler  fail:%d", answer);
  uic_bill_ipisolate_local_check(input, result, answer, start);
  return failure == 0 && answer == 0 ? 0 : -6;
}

void UicInputHandler::ask_backend(const KytSdkUicInputInfo& input, const UicInputTicket& ticket) {
  // Nobody waits for a verdict on what is only reported.
  if (input.door_level_ == kReportOnlyDoorLevel) pending_.take(ticket.package);
  count_request(KytSdkStatId::kTextRequestsSent, KytSdkStatId::kTextRequestsFailed,
                [&] { return SrcCheckHandler::handle_chat_user_input_src(input, ticket); });
}

int32_t UicInputHandler::add_for_local_check(const KytSdkUicInputInfo& input,
                                             UicCallbackType type) {
  UicInputTicket ticket;
  return pending_.add_user_input(std::make_unique<UicUserInputInfo>(input, type), kLocalCheckDelay,
                                 &ticket);
}

int32_t UicInputHandler::handle_user_input_info(const KytSdkUicInputInfo& input) {
  if (!has_its_end(input)) return -1;
  const uint32_t mode = KytSdkFramework::get_uic_use_backend_check();
  UicInputTicket ticket;
  if (mode == kLocalOnly) return add_for_local_check(input, UicCallbackType::kText) == 0 ? 0 : -1;
  auto pending = std::make_unique<UicUserInputInfo>(input, UicCallbackType::kText);
  if (pending_.add_user_input(std::move(pending), backend_timeout(), &ticket,
                              UicUserInputInfoMgr::kMostInputs) != 0) {
    return -3;
  }
  if (mode == kBackend) ask_backend(input, ticket);
  return 0;
}

int32_t UicInputHandler::handle_chat_user_category(const KytSdkUicInputInfo& input) {
  if (!has_its_end(input)) return -2;
  if (pending_.get_user_num() >= kMostInputsForCategories) {
    SDK_LOG_LIMITED(kLogError, "user num >= %zu", kMostInputsForCategories);
    return -3;
  }
  if (input.msg_len_ == 0 || KytSdkFramework::get_uic_use_backend_check() == kLocalOnly) {
    return add_for_local_check(input, UicCallbackType::kCategory) == 0 ? 0 : -4;
  }
  UicInputTicket ticket;
  auto pending = std::make_unique<UicUserInputInfo>(input, UicCallbackType::kCategory);
  if (pending_.add_user_input(std::move(pending), backend_timeout(), &ticket) != 0) return -4;
  ask_backend(input, ticket);
  return 0;
}

int32_t UicInputHandler::handle_user_multi_text_info(const KytSdkUicInputInfo& input) {
  if (!input.multi_text_array_) return -1;
  const uint32_t mode = KytSdkFramework::get_uic_use_backend_check();
  const auto timeout = mode == kLocalOnly ? kLocalCheckDelay : backend_timeout();
  UicInputTicket ticket;
  auto pending = std::make_unique<UicUserInputInfo>(input, UicCallbackType::kMultiText);
  const int32_t result = pending_.add_user_input(std::move(pending), timeout, &ticket,
                                                 UicUserInputInfoMgr::kMostInputs);
  if (result != 0) {
    count(KytSdkStatId::kBatchTextsNotStored, result);
    return -3;
  }
  if (mode == kBackend) {
    count_request(KytSdkStatId::kMultiTextRequestsSent, KytSdkStatId::kMultiTextRequestsFailed,
                  [&] { return SrcMultiTextHandler::handle_multi_text_input_src(input, ticket); });
  }
  return 0;
}

int32_t UicInputHandler::handle_user_input_info_ip_isolate(const KytSdkUicInputInfo& input) {
  if (!has_its_end(input)) return -1;
  return add_for_local_check(input, UicCallbackType::kIsolated) == 0 ? 0 : -3;
}

void UicInputHandler::expire_user_input() {
  // What the callbacks add meanwhile waits for the next time.
  const QOL_Time_Value now = QOL_OS::get_uptime();
  while (const auto input = pending_.take_due(now)) answer_locally_(input.get());

  const size_t waiting = pending_.get_user_num();
  if (waiting < UicUserInputInfoMgr::kFull) return;
  count(KytSdkStatId::kPendingTextsFull);
  const size_t too_many = waiting - UicUserInputInfoMgr::kFull;
  for (size_t i = too_many + KytSdkFramework::get_force_expire_user_input_num(); i > 0; --i) {
    const auto input = pending_.take_next();
    if (!input) break;
    answer_locally_(input.get());
  }
}

}  // namespace kyt_sdk_impl
