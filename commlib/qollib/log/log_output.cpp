#include "commlib/qollib/log/log_output.h"

#include <stdio.h>

#include <chrono>
#include <mutex>

#include "commlib/qollib/at_scope_end.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/file/quiet_writes.h"
#include "commlib/qollib/os/thread/thread.h"
#include "commlib/qollib/os/time/clock.h"

namespace {

// If the console took the last line, it gets a moment to take this one: its reader may only be
// slow. Otherwise, perhaps nobody reads there any more, and waiting would stop the game. A line for
// which there is no room then is lost.
void print(std::string_view line, std::FILE* console) {
  constexpr QOL_Time_Value kMoment(0, 10000);
  // One for both consoles, which may be the same pipe. Many games end by an exit() in a signal
  // handler, perhaps while their thread is in here. That thread can then lock the mutex once more,
  // and the others don't wait for it for ever.
  static std::recursive_timed_mutex printing;
  static bool lost_last_line[2];
  const QOL_Time_Value start = QOL_OS::get_uptime();
  // The thread sanitiser doesn't know the function that takes the other clock.
  const std::unique_lock guard(printing,
                               std::chrono::system_clock::now() + std::chrono::milliseconds(100));
  if (!guard) return;
  bool& lost_last = lost_last_line[console == stderr];
  const QOL_Time_Value deadline = start + (lost_last ? QOL_Time_Value() : kMoment);
  const int file = fileno(console);
  lost_last = true;
  // While a thread of the game waits inside printf(), it holds the console's lock.
  while (ftrylockfile(console) != 0) {
    if (QOL_OS::get_uptime() >= deadline) return;
    QOL_OS::sched_yield();
  }
  const QOL_LIB::AtScopeEnd unlocking([&] { funlockfile(console); });
  // If the reader has ended, as in `./game | head`, the writes would end the process.
  const QOL_OS::QuietWrites quiet;
  if (!QOL_OS::has_room(file, deadline)) return;
  // The game's own lines come first, and stay whole. A terminal got them when they ended, and may
  // lack the room for a line that the game has only begun.
  if (!isatty(file)) fflush(console);
  lost_last = !QOL_OS::write_until(file, line, deadline);
}

}  // namespace

int QOL_LogTrace_Basic::initialize(int output, const QOL_LIB::LogFileOptions& file,
                                   std::chrono::microseconds writer_interval) {
  if (output & QOL_LIB::kLogToFile && file_.initialize(file, writer_interval) != 0) return -1;
  set_log_output(output);
  if (!(output & QOL_LIB::kLogToFile)) close_file();
  return 0;
}

void QOL_LogTrace_Basic::finalize() {
  set_log_output(0);
  file_.stop();
}

void QOL_LogTrace_Basic::write_line(QOL_Time_Value time, std::string_view line, int level) {
  const int output = log_output();
  if (output & QOL_LIB::kLogToFile) file_.write(time, line);
  if (output & QOL_LIB::kLogToConsole) print(line, level >= QOL_LIB::kLogError ? stderr : stdout);
  if (output & QOL_LIB::kLogToStandardError) print(line, stderr);
}

int QOL_LogTrace_Basic::set_log_output(int output) {
  const int previous = output_.exchange(output);
  output_changed();
  return previous;
}
