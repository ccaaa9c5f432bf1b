#include "commlib/qollib/log/log_output.h"

#include <stdio.h>

#include "commlib/qollib/at_scope_end.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/file/quiet_writes.h"

namespace {

// A line for which the console has no room is lost. Perhaps nobody reads there any more, and
// waiting would stop the game.
void print(std::string_view line, std::FILE* console) {
  const int file = fileno(console);
  // A thread of the game may be waiting inside printf(), which then holds the console's lock.
  if (!QOL_OS::has_room(file)) return;
  flockfile(console);
  const QOL_LIB::AtScopeEnd unlocking([&] { funlockfile(console); });
  // If the reader has ended, as in `./game | head`, the writes would end the process.
  const QOL_OS::QuietWrites quiet;
  if (QOL_OS::has_room(file)) fflush(console);  // the game's own lines come first, and stay whole
  QOL_OS::write_at_once(file, line);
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
