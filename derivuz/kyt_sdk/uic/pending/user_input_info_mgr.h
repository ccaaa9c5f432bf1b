// UicUserInputInfoMgr keeps the texts that wait for a verdict, each until the game has heard one.
//
//   pending.add_user_input(&input, type, timeout, &seq);
//   ...
//   if (auto input = pending.take(package)) answer(*input, reply);         // a reply came
//   while (auto input = pending.take_due(now)) answer_locally(*input);     // none did
//
// The more texts wait, the more is done about it:
//
//   kFull texts, or kFullBytes   the next pass answers the oldest before their time
//   kBrakeBytes                  who brings another waits for room, if some other thread drives
//   kMostBytes                   texts are refused: nobody drives
//
// Any thread may call.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

#include "derivuz/kyt_sdk/uic/pending/brake.h"
#include "derivuz/kyt_sdk/uic/pending/input_counters.h"
#include "derivuz/kyt_sdk/uic/pending/pending_table.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

class UicUserInputInfoMgr {
  using Table = PendingTable<UicUserInputInfo>;

 public:
  // Each input counts as kPlace bytes, and with what its texts have beyond that.
  static constexpr size_t kPlace = 1024;
  static constexpr size_t kFull = 3079;
  static constexpr size_t kFullBytes = kFull * kPlace + (4 << 20);
  static constexpr size_t kBrakeBytes = 16 << 20;
  static constexpr size_t kMostBytes = 128 << 20;

  // An input that was taken out, or none. Unless it was answered, it waits on when this goes: so
  // whatever is thrown on the way to a verdict, the game still gets one.
  class Input {
   public:
    Input(UicUserInputInfoMgr* pending, Table::Taken taken)
        : pending_(*pending), taken_(std::move(taken)) {}
    ~Input();

    explicit operator bool() const { return taken_ != nullptr; }
    UicUserInputInfo* get() const { return taken_.get(); }

   private:
    UicUserInputInfoMgr& pending_;
    Table::Taken taken_;
  };

  // Gives the input its sequence number and its request id: by the time this returns, it may have
  // been answered. 0, or without room -1, and -4 for several texts.
  int32_t add_user_input(KytSdkUicInputInfo* input, UicCallbackType type,
                         std::chrono::milliseconds timeout, uint32_t* seq);

  // The same for an input whose verdict nobody waits for. Returns the number.
  uint32_t add_without_waiting(KytSdkUicInputInfo* input);

  // The input that a reply's package tells of. None when it was answered before, or never was.
  Input take(const SrcPkgCallback& package);

  // An input whose deadline has come, the earliest first.
  Input take_due(QOL_Time_Value uptime) { return {this, table_.take_due(uptime)}; }

  // The input that would be due first.
  Input take_first() { return {this, table_.take_first()}; }

  size_t get_user_num() const { return table_.size(); }
  bool is_full() const { return get_user_num() >= kFull || bytes() >= kFullBytes; }
  InputCounters& counters() { return counters_; }

  // The calling thread is about to answer texts.
  void begin_pass();

  // Writes all inputs to the log, with their texts.
  void dump_user_input_info();

  // Forgets all inputs.
  void release();

 private:
  static size_t excess(const UicUserInputInfo& input);
  size_t bytes() const { return table_.size() * kPlace + excess_bytes_; }
  void show_progress();
  void count_added(uint32_t seq);

  Table table_;
  std::atomic<size_t> excess_bytes_{0};
  Brake brake_;
  QOL_LIB::UsedRateAlarm alarm_;
  InputCounters counters_;
  QOL_Time_Value last_full_;  // uptime, or 0: the entries of that flood have been freed
};

}  // namespace kyt_sdk_impl
