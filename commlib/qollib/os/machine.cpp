/*
 * Collects the machine's figures from text files in /proc and from sysconf(). read_figures() finds
 * a line by its key and parses its numbers, and the other functions turn these into bytes, times
 * or a processor speed. Each call opens its file again, so figures in one result may come from
 * slightly different moments.
 */
#include "commlib/qollib/os/machine.h"

#include <ctype.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

#include <algorithm>
#include <memory>

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/time/clock.h"

namespace QOL_OS {
namespace {

// Reads "KEY   123 456 ..." or "KEY : 123 kB" from a file of /proc.
bool read_figures(const char* path, const char* key, uint64_t* figures, int count = 1) {
  // The "e" keeps the file from programs started meanwhile, and the pointer closes it on every
  // return.
  const std::unique_ptr<FILE, int (*)(FILE*)> file(fopen(path, "re"), fclose);
  if (!file) return false;
  char line[512];
  const size_t key_length = strlen(key);
  while (fgets(line, sizeof(line), file.get())) {
    if (strncmp(line, key, key_length) != 0) continue;
    char* rest = line + key_length + strspn(line + key_length, " \t:");
    for (int i = 0; i < count; ++i) {
      // strtoull() would turn missing text into 0 and accept a sign. With this check, a missing
      // figure is a failure.
      if (!isdigit(static_cast<unsigned char>(rest[strspn(rest, " ")]))) return false;
      figures[i] = strtoull(rest, &rest, 10);
    }
    return true;
  }
  return false;
}

// A template, because both structs have these four members but no common base.
template <class Info>
bool read_memory(Info* info) {
  constexpr const char* kFile = "/proc/meminfo";
  if (!read_figures(kFile, "MemTotal", &info->total_memory_) ||
      !read_figures(kFile, "MemAvailable", &info->free_memory_) ||
      !read_figures(kFile, "SwapTotal", &info->swap_total_) ||
      !read_figures(kFile, "SwapFree", &info->swap_free_)) {
    return false;
  }
  // The file counts in units of 1024 bytes. The sizes are converted only once all four have been
  // read.
  for (uint64_t* size :
       {&info->total_memory_, &info->free_memory_, &info->swap_total_, &info->swap_free_}) {
    *size *= 1024;
  }
  return true;
}

uint32_t count_processes() {
  const auto is_process = [](const std::string& name) { return name[0] >= '0' && name[0] <= '9'; };
  return static_cast<uint32_t>(std::ranges::count_if(names_in("/proc"), is_process));
}

}  // namespace

int get_system_perf_info(QOL_SYSTEM_PERF_INFO* info) {
  uint64_t times[5];  // user, nice, system, idle, and idle while waiting for the disk
  // The space in the key matters: keys are compared as prefixes, and "cpu" alone would also match
  // the lines of single processors, such as "cpu0".
  if (!read_memory(info) || !read_figures("/proc/stat", "cpu ", times, 5)) return -1;
  info->uptime_ = get_uptime();
  info->user_time_ = ticks(times[0] + times[1]);
  info->system_time_ = ticks(times[2]);
  info->idle_time_ = ticks(times[3] + times[4]);
  info->process_count_ = count_processes();
  return 0;
}

int get_machine_info(QOL_MACHINE_INFO* info) {
  // Set before anything can fail, because callers may use both numbers even after -1.
  info->configured_processors_ = static_cast<uint32_t>(sysconf(_SC_NPROCESSORS_CONF));
  info->online_processors_ = static_cast<uint32_t>(sysconf(_SC_NPROCESSORS_ONLN));
  uint64_t megahertz = 0;
  if (!read_memory(info) || !read_figures("/proc/cpuinfo", "cpu MHz", &megahertz)) return -1;
  // Parsing stops at the decimal point, so "2400.123" counts as 2400 and gives 2400 * 2^20.
  info->processor_speed_ = megahertz << 20;
  return 0;
}

int32_t get_btime() {
  uint64_t seconds = 0;
  // If the line can't be read, the result is 0.
  read_figures("/proc/stat", "btime", &seconds);
  return static_cast<int32_t>(seconds);
}

QOL_Time_Value ticks(uint64_t count) {
  static const uint64_t per_second = static_cast<uint64_t>(sysconf(_SC_CLK_TCK));
  // Multiplying first keeps fractions of a second: at 100 ticks per second, 250 ticks give 2500000
  // microseconds, where dividing first would leave 2 seconds.
  return QOL_Time_Value(std::chrono::microseconds(count * 1000000 / per_second));
}

}  // namespace QOL_OS
