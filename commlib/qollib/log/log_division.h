// How a log is divided into files, and how the files are named.
//
//   by size    base.log, and the older base.log.1, base.log.2, ...
//   by time    base_20261212_09.log, with a stamp: the local time at which the file begins
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace QOL_LIB {

// The numbers of the setting `log_div_type_`.
enum LogDivisionType : int {
  kLogUndivided = 1,
  kLogBySize = 101,
  kLogByDayAlias = 102,  // the same as kLogByDay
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
  const char* stamp;  // the format for strftime(); empty if the log isn't divided by time
  int64_t rounding;   // strftime() gets the time rounded down to a multiple of this
  int64_t period;     // how many seconds of the log a file holds, at most; 0 if not divided by time

  bool by_time() const { return *stamp != '\0'; }

  // Returns what follows the base path in the name of the file that lines of this time go to. Times
  // are in seconds since 1970.
  std::string file_suffix(int64_t seconds) const;

  // Returns a time that lies `count` periods earlier. With kLogByMonth, for example, it lies in the
  // calendar month that many months before, however long these months were.
  int64_t periods_before(int64_t seconds, int64_t count) const;

  // Returns whether file_suffix() could return `suffix` for some time. This tells the files of this
  // log from those of other processes, which may have a process number in their names, as in
  // kyt_sdk_1234.log. But with kLogByYear, 1234 looks like a year.
  bool is_file_suffix(const std::string& suffix) const;
};

// Returns null if there is no division of this number.
const LogDivision* find_log_division(int type);

// Returns the number in a suffix like ".log.3", which full files have, and nothing for other
// suffixes.
std::optional<uint64_t> full_file_number(std::string_view suffix);

}  // namespace QOL_LIB
