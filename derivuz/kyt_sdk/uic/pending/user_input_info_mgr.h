// UicUserInputInfoMgr keeps the texts that wait for a verdict, each until the game has heard one.
//
//   pending.add_user_input(&input, type, timeout, &seq);
//   ...
//   if (auto input = pending.take(package)) answer(*input, reply);         // a reply came
//   while (auto input = pending.take_due(now)) answer_locally(*input);     // no reply came in time
//
// The more texts wait, the more is done about it:
//
//   kFull texts, or kFullBytes   the next call of proc answers some before their time
//   kBrakeBytes                  a thread that brings a text waits for room (see Brake)
//   kMostBytes                   texts are refused: no thread drives proc, or its callback is stuck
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
  // An input counts as many bytes as its texts have, but at least kPlace.
  static constexpr size_t kPlace = 1024;
  // The limit of 3000 texts in include/kyt_sdk/text_check.h, rounded up as suggest_node_count()
  // does it.
  static constexpr size_t kFull = 3079;
  static constexpr size_t kFullBytes = kFull * kPlace + (4 << 20);  // 4 MiB more for long texts
  static constexpr size_t kBrakeBytes = 16 << 20;
  static constexpr size_t kMostBytes = 128 << 20;

  // An input that was taken out, or none. If this object is destroyed before the input is
  // settled, the input goes back and waits on. So the game gets its verdict even if an exception
  // ends the first attempt.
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

  // Stores an input, and gives it a sequence number and a request id. Returns 0. If there is no
  // room, returns -1 for a single text and -4 for several texts. When this returns, another thread
  // may have answered the input already.
  int32_t add_user_input(KytSdkUicInputInfo* input, UicCallbackType type,
                         std::chrono::milliseconds timeout, uint32_t* seq);

  // Gives an input its number and its id without storing it, because nobody waits for a verdict.
  // Returns the sequence number.
  uint32_t add_without_waiting(KytSdkUicInputInfo* input);

  // Takes out the input that a reply's package names: none if it was answered before.
  Input take(const SrcPkgCallback& package);

  // Takes out an input whose deadline has come, if there is one. See PendingTable::take_due().
  Input take_due(QOL_Time_Value uptime) { return {this, table_.take_due(uptime)}; }

  // Takes out the input with the earliest deadline, or nearly so. See PendingTable::take_first().
  Input take_first() { return {this, table_.take_first()}; }

  size_t get_user_num() const { return table_.size(); }
  bool is_full() const { return get_user_num() >= kFull || bytes() >= kFullBytes; }
  InputCounters& counters() { return counters_; }

  // To be called by the thread that drives proc, before it answers texts.
  void begin_pass();

  // Writes a line about each input to the log, with its text. Of several texts, it shows none.
  void dump_user_input_info();

  // Forgets all inputs. The game gets no verdict on them.
  void release();

 private:
  static size_t excess(const UicUserInputInfo& input);
  size_t bytes() const { return table_.size() * kPlace + excess_bytes_; }
  void show_progress();
  void count_added(uint32_t seq);

  Table table_;
  std::atomic<size_t> excess_bytes_{0};
  Brake brake_;
  InputCounters counters_;

  // When begin_pass() last found that is_full() was true, in uptime. 0 if the entries of that flood
  // have been freed.
  QOL_Time_Value last_full_;
};

}  // namespace kyt_sdk_impl
