// How a log is divided into files, and how the files are named.
//
//   by size    base.log, and the older base.log.1, base.log.2, ...
//   by time    base_20261212_09.log: the stamp is the local time at which it begins
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace QOL_LIB {

// As configuration files give it (log_div_type_).
enum LogDivisionType : int {
  kLogUndivided = 1,
  kLogBySize = 101,
  kLogByDayShort = 102,  // an older number for kLogByDay
  kLogBy5Minutes = 201,
  kLogBy15Minutes = 202,
  kLogByHour = 203,
  kLogBy6Hours = 204,
  kLogByDay = 205,
  kLogByMonth = 206,
  kLogByYear = 207,
};

struct LogDivision {
  int type;
  const char* stamp;  // for strftime; empty unless divided by time
  int64_t rounding;   // seconds since 1970 are rounded down to a multiple of it
  int64_t period;     // how many seconds a file lasts, at most

  bool by_time() const { return *stamp != '\0'; }

  // What follows the base path in the name of the file for `seconds` since 1970.
  std::string file_suffix(int64_t seconds) const;

  // A time so many periods before the one in which `seconds` lies. Days, months and years are the
  // calendar's, however long they were, and the time of day stays.
  int64_t periods_before(int64_t seconds, int64_t count) const;

  // Whether `suffix` is one that file_suffix() makes, for any time. A number that
  // another process put into the name of its own log, as in kyt_sdk_1234.log, is not.
  bool is_file_suffix(const std::string& suffix) const;
};

// Null for a number that is no division.
const LogDivision* find_log_division(int type);

// The number in ".log.3", the suffix of a file that is full; nothing for other suffixes.
std::optional<uint64_t> full_file_number(std::string_view suffix);

}  // namespace QOL_LIB
