// Comm_Timer_Handler: what the framework does ten times a second. It refreshes the time cache,
// tells the application of new configuration files, and writes the metrics file when its time has
// come. Every five minutes it measures the use of processors and memory (the watchdog), and begins
// a new period of the statistics.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "commlib/qollib/timer/timer_queue.h"

class Comm_Svrd_Appliction;

class Comm_Timer_Handler final : public QOL_Timer_Handler, public QOL_NON_Copyable {
 public:
  // The queue and the application must live longer than the handler.
  Comm_Timer_Handler(QOL_Timer_Queue* queue, Comm_Svrd_Appliction& application);
  ~Comm_Timer_Handler() override { timer_queue()->cancel_timer(this); }

  // Starts the timer. The figures of the watchdog are counted under `game_id`. Returns 0, or -1 if
  // the queue takes no timer.
  int init(uint32_t game_id);

  int handle_timeout(const QOL_Time_Value& now, const void* argument) override;
  void update_time(QOL_Time_Value now);

  // Tells how a reload has ended. If it failed, the application is told half a minute later to
  // reload again, as the trouble may have passed.
  void note_reload(bool succeeded);

 private:
  std::string build_export_path() const;
  void check_config();
  void monitor_step(int64_t now);
  void watchdog_step();
  void export_metrics(int64_t now);

  Comm_Svrd_Appliction& application_;
  uint32_t game_id_ = 0;
  int64_t last_monitor_step_ = 0;  // seconds since 1970
  int64_t last_export_ = 0;
  std::string export_path_;                    // of the metrics file; empty without one
  std::optional<QOL_Time_Value> next_reload_;  // in uptime; set after a failed reload
};
