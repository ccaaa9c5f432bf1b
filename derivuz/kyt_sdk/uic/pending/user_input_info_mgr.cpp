#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/backend/request_id.h"

namespace kyt_sdk_impl {
namespace {

size_t batch_bytes(const UicUserInputInfo& input) {
  size_t sum = 0;
  for (const UicBatchTextItem& text : input.texts_) sum += text.size();
  return sum;
}

}  // namespace

int32_t UicUserInputInfoMgr::add_user_input(Input input, std::chrono::milliseconds timeout,
                                            UicInputTicket* ticket, size_t most) {
  const SrcPkgCallback package(input->input_.account_, ++last_seq_);
  *ticket = {package, gen_request_id(input->input_.account_, package.seq_)};
  input->ticket_ = *ticket;
  input->msg_add_time_ = QOL_OS::gettimeofday();
  input->deadline_ = QOL_OS::get_uptime() + QOL_Time_Value(timeout);
  const size_t bytes = batch_bytes(*input);

  const std::lock_guard guard(mutex_);
  if (batch_bytes_ + bytes > kMostBatchBytes) {
    SDK_LOG_LIMITED(kLogError, "user_info_mem_pool_->alloc fail, alloc_len=%zu", bytes);
    return -4;
  }
  if (inputs_.size() >= most) {
    SDK_LOG_LIMITED(kLogError, "user info in hash table is full, size:%zu", inputs_.size());
    return -1;
  }
  const Deadline deadline(input->deadline_, package.seq_);
  inputs_[package.seq_] = std::move(input);
  deadlines_.insert(deadline);
  batch_bytes_ += bytes;
  count(KytSdkStatId::kInputsCached);
  return 0;
}

UicUserInputInfoMgr::Input UicUserInputInfoMgr::take(const SrcPkgCallback& package) {
  const std::lock_guard guard(mutex_);
  const auto place = inputs_.find(package.seq_);
  if (place == inputs_.end()) return nullptr;
  // Another player's reply may not answer this one.
  const SrcPkgCallback& own = place->second->ticket_.package;
  const bool same_player =
      own.account_ == package.account_ && own.account_type_ == package.account_type_;
  return same_player ? take(place) : nullptr;
}

UicUserInputInfoMgr::Input UicUserInputInfoMgr::take_due(QOL_Time_Value uptime) {
  const std::lock_guard guard(mutex_);
  const bool due = !deadlines_.empty() && deadlines_.begin()->first <= uptime;
  return due ? take_first() : nullptr;
}

UicUserInputInfoMgr::Input UicUserInputInfoMgr::take_next() {
  const std::lock_guard guard(mutex_);
  return deadlines_.empty() ? nullptr : take_first();
}

UicUserInputInfoMgr::Input UicUserInputInfoMgr::take_first() {
  return take(inputs_.find(deadlines_.begin()->second));
}

UicUserInputInfoMgr::Input UicUserInputInfoMgr::take(Inputs::iterator place) {
  Input input = std::move(place->second);
  inputs_.erase(place);
  deadlines_.erase({input->deadline_, input->ticket_.package.seq_});
  batch_bytes_ -= batch_bytes(*input);
  return input;
}

size_t UicUserInputInfoMgr::get_user_num() const {
  const std::lock_guard guard(mutex_);
  return inputs_.size();
}

void UicUserInputInfoMgr::dump_user_input_info() const {
  const std::lock_guard guard(mutex_);
  SDK_LOG(kLogError, "begin to dump user input info, size = %zu", inputs_.size());
  for (const auto& [seq, pending] : inputs_) {
    const KytSdkUicInputInfo& input = pending->input_;
    SDK_LOG_PLAYER(kLogError, input.account_,
                   "msg_add_time:%lld, seq_:%u, uic_callback_type_:%u, msg_:%s, msg_len_:%u, "
                   "msg_scene_:%u, language_:%u, head_pic_url_:%s, callback_data_:%s, "
                   "reserve_buf_:%s",
                   static_cast<long long>(pending->msg_add_time_.to_usec()), seq,
                   static_cast<uint32_t>(pending->uic_callback_type_), input.msg_, input.msg_len_,
                   input.msg_scene_, input.language_, input.head_pic_url_, input.callback_data_,
                   input.reserve_buf_);
  }
}

void UicUserInputInfoMgr::release() {
  const std::lock_guard guard(mutex_);
  inputs_.clear();
  deadlines_.clear();
  batch_bytes_ = 0;
}

}  // namespace kyt_sdk_impl
