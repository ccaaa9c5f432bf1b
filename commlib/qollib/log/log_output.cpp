#include "commlib/qollib/log/log_output.h"

#include <stdio.h>

#include <algorithm>
#include <chrono>
#include <mutex>

#include "commlib/qollib/at_scope_end.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/file/quiet_writes.h"
#include "commlib/qollib/os/net/socket_wait.h"
#include "commlib/qollib/os/thread/thread.h"
#include "commlib/qollib/os/time/clock.h"

namespace {

// If the console took the last line, it gets a moment to take this one: its reader may only be
// slow. Otherwise, perhaps nobody reads there any more, and waiting would stop the game. A line for
// which there is no room then is lost. If the reader is always too slow, many lines have to wait.
// So all lines together wait for kMostAtOnce at most, and after that for a fifth of the time. This
// doesn't count the time that write() itself waits.
void print(std::string_view line, std::FILE* console) {
  constexpr QOL_Time_Value kMoment(0, 10'000);
  constexpr QOL_Time_Value kMostAtOnce(0, 200'000);
  // One for both consoles, which may be the same pipe. Many games end by an exit() in a signal
  // handler, perhaps while their thread is in here. That thread can then lock the mutex once more,
  // and the others don't wait for it for ever.
  static std::recursive_timed_mutex printing;
  static bool lost_last_line[2];
  static QOL_Time_Value last_line, may_wait;  // may_wait is what all lines together have left
  // The thread sanitiser doesn't know the function that takes a time of the steady clock.
  const std::unique_lock guard(printing,
                               std::chrono::system_clock::now() + std::chrono::milliseconds(100));
  if (!guard) return;
  const QOL_Time_Value now = QOL_OS::get_uptime();
  may_wait = std::min(kMostAtOnce, may_wait + QOL_Time_Value((now - last_line).duration() / 5));
  last_line = now;
  bool& lost_last = lost_last_line[console == stderr];
  const QOL_Time_Value moment = lost_last ? QOL_Time_Value() : std::min(kMoment, may_wait);
  QOL_Time_Value patience = moment;
  const QOL_LIB::AtScopeEnd counting([&] { may_wait -= moment - patience; });
  const int file = fileno(console);
  lost_last = true;
  // While a thread of the game waits inside printf(), it holds the console's lock.
  while (ftrylockfile(console) != 0) {
    if (!patience.is_positive()) return;
    QOL_OS::spend_timeout(&patience, [](const timespec*) { return QOL_OS::sched_yield(); });
  }
  const QOL_LIB::AtScopeEnd unlocking([&] { funlockfile(console); });
  // If the reader has ended, as in `./game | head`, the writes would end the process.
  const QOL_OS::QuietWrites quiet;
  if (!QOL_OS::has_room(file, &patience)) return;
  // The game's own lines come first, and stay whole. A terminal has each of them as soon as it
  // ends. A line that the game has only begun stays in the buffer: the terminal may lack the room
  // for it.
  if (!isatty(file)) fflush(console);
  lost_last = !QOL_OS::write_patiently(file, line, &patience);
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
