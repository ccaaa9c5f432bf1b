// Comm_Timer_Handler: what the framework does by the clock, ten times a second: it refreshes the
// time cache, tells the application of new configuration files, writes the metrics file when that
// is due, and every five minutes runs the watchdog and begins a new period of the statistics.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "commlib/qollib/timer/timer_queue.h"

class Comm_Svrd_Appliction;

class Comm_Timer_Handler final : public QOL_Timer_Handler, public QOL_NON_Copyable {
 public:
  // Both must outlive it.
  Comm_Timer_Handler(QOL_Timer_Queue* queue, Comm_Svrd_Appliction& application);
  ~Comm_Timer_Handler() override { timer_queue()->cancel_timer(this); }

  // Arms the timer. `app_id` is what its statistics are counted under. 0, or -1 when the queue
  // takes no timer.
  int init(uint32_t app_id);

  int handle_timeout(const QOL_Time_Value& now, const void* argument) override;
  void update_time(QOL_Time_Value now);

  // One that failed may have met a trouble that passes: the application is told to try again.
  void note_reload(bool succeeded);

 private:
  std::string build_export_path() const;
  void check_config();
  void monitor_step(int64_t now);
  void watchdog_step();
  void export_metrics(int64_t now);

  Comm_Svrd_Appliction& application_;
  uint32_t app_id_ = 0;
  int64_t last_monitor_step_ = 0;  // seconds since 1970
  int64_t last_export_ = 0;
  std::string export_path_;                    // empty: no metrics file
  std::optional<QOL_Time_Value> next_reload_;  // uptime
};
