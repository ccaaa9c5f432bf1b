// Waits for what another thread or process does.
//
//   EXPECT_TRUE(eventually([&] { return verdicts == 3; }));
#pragma once

#include <chrono>
#include <functional>
#include <thread>

// How long a test waits before it gives up. It is long because sanitisers and busy machines are
// slow.
inline constexpr std::chrono::seconds kTestPatience{30};

// How long a call may take in a test if its header promises to take no longer than `promised`.
constexpr std::chrono::seconds allowed(std::chrono::seconds promised) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
  return 4 * promised;
#else
  return promised;
#endif
}

// Returns true as soon as `happened` does, or false after kTestPatience.
inline bool eventually(const std::function<bool()>& happened) {
  const auto deadline = std::chrono::steady_clock::now() + kTestPatience;
  while (!happened()) {
    if (std::chrono::steady_clock::now() > deadline) return false;
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
  return true;
}
