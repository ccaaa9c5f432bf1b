// Comm_Time_Cache: the time of the last tick of a server's timer, for code that needs the time
// often but not exactly.
//
//   cache.update_time(QOL_OS::gettimeofday());      // the timer's thread
//   cache.current_text().data();                    // any thread: "2026-12-12 09:03:13"
//
// Reading makes no call to the clock, formats nothing and takes no lock.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

class Comm_Time_Cache : public QOL_NON_Copyable {
 public:
  using Text = std::array<char, 24>;

  static Comm_Time_Cache& instance();
  static void delete_instance();  // call it only when no other thread uses the instance

  static Text text_of(QOL_Time_Value time);

  Comm_Time_Cache();

  void update_time(QOL_Time_Value now);

  QOL_Time_Value current_time() const {
    return QOL_Time_Value(std::chrono::microseconds(microseconds_.load(std::memory_order_relaxed)));
  }
  Text current_text() const;

 private:
  using Words = std::array<std::atomic<uint64_t>, sizeof(Text) / sizeof(uint64_t)>;

  std::atomic<int64_t> microseconds_{0};

  // An update writes the text that readers don't use, and then makes it the current one. If an
  // update came while a reader was reading, the reader reads again.
  Words texts_[2]{};
  std::atomic<uint32_t> updates_{0};
};
