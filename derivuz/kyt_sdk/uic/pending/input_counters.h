// InputCounters: what has become of the texts so far, for the log. Any thread may count.
#pragma once

#include <atomic>
#include <cstdint>

namespace kyt_sdk_impl {

struct InputCounters {
  using Counter = std::atomic<uint32_t>;

  // They start again together, so that they can still be compared.
  void count(Counter InputCounters::*counter) {
    if ((this->*counter).fetch_add(1, std::memory_order_relaxed) != UINT32_MAX - 1) return;
    add_input_num_ = recv_input_total_num_ = recv_input_valid_num_ = timeout_nodes_num_ = 0;
  }

  alignas(64) Counter add_input_num_{0};         // by the game's threads: apart from the others
  alignas(64) Counter recv_input_total_num_{0};  // replies
  Counter recv_input_valid_num_{0};              // of them, those that found their input
  Counter timeout_nodes_num_{0};                 // inputs that were answered locally
};

}  // namespace kyt_sdk_impl
