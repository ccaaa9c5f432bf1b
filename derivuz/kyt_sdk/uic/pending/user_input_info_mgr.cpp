// An input is counted before another thread can take it out, and until it has been answered. So the
// sums are never less than what waits, whatever other threads add and answer meanwhile.
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"

#include <algorithm>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/request/request_id.h"

namespace kyt_sdk_impl {
namespace {

// What the statistics say if several texts were not stored. They also know a reason 1, for a text
// that is too large to be stored. It never comes up, since long texts are cut.
constexpr uint32_t kNoRoomForTexts = 2;

int32_t refuse(UicCallbackType type, size_t bytes) {
  if (type != UicCallbackType::kMultiText) {
    SDK_LOG_BARE_LIMITED(kLogError,
                         "[uic sdk]UicUserInputInfoMgr::add_user_input result.first == "
                         "uic_user_info_hashmap_->end()");
    return -1;
  }
  SDK_LOG_LIMITED(kLogError, "user_info_mem_pool_->alloc fail, alloc_len=%zu", bytes);
  SDK_LOG_LIMITED(kLogError, "proc_batch_multi_text_user_input fail, ret=%u", kNoRoomForTexts);
  count(KytSdkStatId::kBatchTextsNotStored, kNoRoomForTexts);
  return -4;
}

size_t batch_bytes(const KytSdkUicInputInfo& input) {
  size_t sum = 0;
  for (const UicBatchTextItem& text : copy_multi_text(input)) sum += text.size();
  return sum;
}

// Returns the number by which the operators' tools know an input of this type.
int input_type(UicCallbackType type) {
  return type == UicCallbackType::kCategory ? 4 : type == UicCallbackType::kIsolated ? 5 : 0;
}

}  // namespace

UicUserInputInfoMgr::Input::~Input() {
  if (!taken_) return;
  if (!taken_->settled_) {
    pending_.table_.put_back(std::move(taken_));
    return;
  }
  if (const size_t bytes = excess(*taken_); bytes > 0) pending_.excess_bytes_ -= bytes;
  taken_.reset();
  pending_.show_progress();
}

size_t UicUserInputInfoMgr::excess(const UicUserInputInfo& input) {
  return std::max(input.bytes(), kPlace) - kPlace;
}

int32_t UicUserInputInfoMgr::add_user_input(KytSdkUicInputInfo* input, UicCallbackType type,
                                            std::chrono::milliseconds timeout, uint32_t* seq) {
  brake_.wait_for([this] { return bytes() < kBrakeBytes; });
  // The capacity is 0 if long texts alone have filled the room.
  const size_t capacity = (kMostBytes - std::min(excess_bytes_.load(), kMostBytes)) / kPlace;
  *seq = table_.add(account_of(*input), timeout, capacity, [&](UicUserInputInfo& entry) {
    gen_request_id(entry.account_, entry.seq_, input->req_id_);
    entry.assign(*input, type);
    if (const size_t bytes = excess(entry); bytes > 0) excess_bytes_ += bytes;
  });
  if (*seq == 0) return refuse(type, batch_bytes(*input));
  count_added(*seq);
  return 0;
}

uint32_t UicUserInputInfoMgr::add_without_waiting(KytSdkUicInputInfo* input) {
  const uint32_t seq = table_.next_seq();
  gen_request_id(account_of(*input), seq, input->req_id_);
  count_added(seq);
  return seq;
}

void UicUserInputInfoMgr::count_added(uint32_t seq) {
  constexpr uint32_t kInputsPerLine = 8000;
  count(KytSdkStatId::kInputsCached);
  counters_.count(&InputCounters::add_input_num_);
  if (seq % kInputsPerLine != 0) return;
  SDK_LOG_IF_ENABLED_(
      kLogDebug,
      "add_input_num_ = %u, recv_input_total_num_ = %u, recv_input_valid_num_ = %u, "
      "timeout_nodes_num_ = %u",
      counters_.add_input_num_.load(), counters_.recv_input_total_num_.load(),
      counters_.recv_input_valid_num_.load(), counters_.timeout_nodes_num_.load());
}

UicUserInputInfoMgr::Input UicUserInputInfoMgr::take(const SrcPkgCallback& package) {
  counters_.count(&InputCounters::recv_input_total_num_);
  Table::Taken input = table_.take(package);
  if (input) counters_.count(&InputCounters::recv_input_valid_num_);
  return {this, std::move(input)};
}

void UicUserInputInfoMgr::begin_pass() {
  constexpr std::chrono::minutes kCalm(1);  // after a flood, until its entries are freed
  show_progress();
  if (is_full()) {
    last_full_ = QOL_OS::get_uptime();
  } else if (last_full_ != QOL_Time_Value() &&
             (QOL_OS::get_uptime() - last_full_).duration() > kCalm) {
    last_full_ = {};
    table_.free_spares();
  }
}

void UicUserInputInfoMgr::show_progress() {
  brake_.driven_here([this] { return bytes() < kBrakeBytes / 4 * 3; });
}

void UicUserInputInfoMgr::dump_user_input_info() {
  const QOL_Time_Value start = QOL_OS::get_uptime();
  kyt_sdk_log_msg(kLogError, "begin to dump user input info, size = %zu", get_user_num());
  table_.for_each([](const UicUserInputInfo& input) {
    SDK_LOG_PLAYER(
        kLogError, input.account_,
        "msg_add_time:%lld, input_type_:%d, is_clip_peek_node_:0, seq_:%u, "
        "uic_callback_type_:%u, msg_key_:, msg_key_len_:0, msg_:%s, msg_len_:%u, "
        "msg_scene_:%u, code_:%u, language_:%u, head_pic_url_:%s, callback_data_:%s, "
        "reserve_buf_:%s",
        static_cast<long long>(input.msg_add_time_.to_usec()), input_type(input.uic_callback_type_),
        input.seq_, static_cast<uint32_t>(input.uic_callback_type_), input.msg_.c_str(),
        input.msg_len_, input.msg_scene_, input.code_, input.language_, input.head_pic_url_.c_str(),
        input.callback_data_.c_str(), input.reserve_buf_.c_str());
  });
  kyt_sdk_log_msg(kLogError, "finish dump user input infor time costs %d ms",
                  static_cast<int>((QOL_OS::get_uptime() - start).to_msec()));
}

void UicUserInputInfoMgr::release() {
  // This takes out only as many as wait now, since other threads may go on adding inputs.
  for (size_t left = get_user_num(); left > 0; --left) {
    if (const Input input = take_first()) input.get()->settled_ = true;
  }
  table_.free_spares();
  brake_.not_driven();
}

}  // namespace kyt_sdk_impl
