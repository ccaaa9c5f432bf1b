// UicUserInputInfoMgr keeps the texts that wait for a verdict, each until somebody takes
// it out to answer it.
//
//   pending.add_user_input(std::move(input), timeout, &ticket);
//   ...
//   if (auto input = pending.take(package)) answer(*input, reply);         // a reply came
//   while (auto input = pending.take_due(now)) answer_locally(*input);     // none did
//
// Whoever takes an input owns it alone, so each gets one verdict, and no lock is held
// while the game hears of it. Any thread may call.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <memory>
#include <mutex>
#include <set>
#include <unordered_map>
#include <utility>

#include "derivuz/kyt_sdk/uic/backend/src_pkg_callback.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

class UicUserInputInfoMgr {
 public:
  using Input = std::unique_ptr<UicUserInputInfo>;

  // When so many wait, the next pass answers some before their time. More may come until it does.
  static constexpr size_t kFull = 3079;
  static constexpr size_t kMostInputs = 2 * kFull;
  static constexpr size_t kMostBatchBytes = 4 << 20;  // in the texts of multi-text inputs

  // Gives the input its ticket, and tells it: by the time this returns, the input may have been
  // answered. 0, -1 when `most` inputs wait already, or -4 when there is no room for the texts.
  int32_t add_user_input(Input input, std::chrono::milliseconds timeout, UicInputTicket* ticket,
                         size_t most = kFull);

  // The input that the package tells of. Null when it was answered before, or never was.
  Input take(const SrcPkgCallback& package);

  // An input whose deadline has come, the earliest first; or null.
  Input take_due(QOL_Time_Value uptime);

  // The input that would be due first; or null.
  Input take_next();

  size_t get_user_num() const;

  // Writes all inputs to the log, with their texts.
  void dump_user_input_info() const;

  // Forgets all inputs.
  void release();

 private:
  using Inputs = std::unordered_map<uint32_t, Input>;    // by sequence number
  using Deadline = std::pair<QOL_Time_Value, uint32_t>;  // and the sequence number

  Input take_first();
  Input take(Inputs::iterator place);

  std::atomic<uint32_t> last_seq_{0};

  mutable std::mutex mutex_;  // guards all below
  Inputs inputs_;
  std::set<Deadline> deadlines_;
  size_t batch_bytes_ = 0;
};

}  // namespace kyt_sdk_impl
