// InputCounters: what has become of the texts so far, for the log. Any thread may count.
#pragma once

#include <atomic>
#include <cstdint>

namespace kyt_sdk_impl {

struct InputCounters {
  using Counter = std::atomic<uint32_t>;

  // Adds 1. When a counter has reached its end, all of them start again at 0, so that they can
  // still be compared.
  void count(Counter InputCounters::*counter) {
    if ((this->*counter).fetch_add(1, std::memory_order_relaxed) != UINT32_MAX - 1) return;
    add_input_num_ = recv_input_total_num_ = recv_input_valid_num_ = timeout_nodes_num_ = 0;
  }

  alignas(64) Counter add_input_num_{0};         // by the game's threads: apart from the others
  alignas(64) Counter recv_input_total_num_{0};  // replies
  Counter recv_input_valid_num_{0};              // replies that found their input

  // Inputs that were answered locally, other than those that were checked for each topic.
  Counter timeout_nodes_num_{0};
};

}  // namespace kyt_sdk_impl
