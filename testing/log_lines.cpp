#include "testing/log_lines.h"

#include <cstdio>
#include <mutex>
#include <stdexcept>

namespace {

std::mutex mutex;
std::vector<std::string> kept;
bool keeping = false;

void keep_line(int level, const char* format, va_list arguments) {
  char text[4096];
  vsnprintf(text, sizeof(text), format, arguments);
  std::lock_guard lock(mutex);
  kept.push_back(std::to_string(level) + " " + text);
}

}  // namespace

LogLines::LogLines(int lowest_level) {
  std::lock_guard lock(mutex);
  if (keeping) throw std::logic_error("there is a LogLines already, which would lose its lines");
  keeping = true;
  kept.clear();
  QOL_LIB::set_log_sink(keep_line, lowest_level);
}

LogLines::~LogLines() {
  std::lock_guard lock(mutex);
  keeping = false;
  QOL_LIB::set_log_sink(nullptr, QOL_LIB::kLogOff);
}

std::vector<std::string> LogLines::lines() const {
  std::lock_guard lock(mutex);
  return kept;
}

std::string LogLines::text() const {
  std::string text;
  for (const std::string& line : lines()) text += line + "\n";
  return text;
}
