// For benchmarks that time us and a peer in turns, and report the ratio.
#pragma once

#include <chrono>

// Seconds that `work` takes.
template <typename Work>
double seconds(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}
