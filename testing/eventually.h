// Waits for what another thread or process does.
//
//   EXPECT_TRUE(eventually([&] { return verdicts == 3; }));
#pragma once

#include <chrono>
#include <functional>
#include <thread>

// How long a test waits for anything: sanitisers and busy machines are slow.
inline constexpr std::chrono::seconds kTestPatience{30};

// False when it has not happened by then.
inline bool eventually(const std::function<bool()>& happened) {
  const auto deadline = std::chrono::steady_clock::now() + kTestPatience;
  while (!happened()) {
    if (std::chrono::steady_clock::now() > deadline) return false;
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
  return true;
}
