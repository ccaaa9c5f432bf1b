// For benchmarks that measure our code and a peer in turns, and report the ratio.
#pragma once

#include <chrono>

// Returns how many seconds `work` takes.
template <typename Work>
double seconds(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}
