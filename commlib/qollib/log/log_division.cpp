#include "commlib/qollib/log/log_division.h"

#include <time.h>

#include <charconv>

namespace QOL_LIB {
namespace {

constexpr int64_t kDay = 86400;
constexpr int64_t kMonth = 31 * kDay;

// Type, stamp, rounding and period. Hours, days, months and years need no rounding: their stamps
// leave out the rest of the time.
constexpr LogDivision kDivisions[] = {
    {kLogUndivided, "", 1, 0},
    {kLogBySize, "", 1, 0},
    {kLogByDayAlias, "_%Y%m%d", 1, kDay},
    {kLogBy5Minutes, "_%Y%m%d_%H%M", 300, 300},
    {kLogBy15Minutes, "_%Y%m%d_%H%M", 900, 900},
    {kLogByHour, "_%Y%m%d_%H", 1, 3600},
    {kLogBy6Hours, "_%Y%m%d_%H", 21600, 21600},
    {kLogByDay, "_%Y%m%d", 1, kDay},
    {kLogByMonth, "_%Y%m", 1, kMonth},
    {kLogByYear, "_%Y", 1, 12 * kMonth},
};

tm local_time(time_t seconds) {
  tm local{};
  localtime_r(&seconds, &local);
  return local;
}

std::string format_suffix(const char* stamp, const tm& time) {
  char text[64];
  return std::string(text, strftime(text, sizeof(text), stamp, &time)) + ".log";
}

}  // namespace

std::string LogDivision::file_suffix(int64_t seconds) const {
  return format_suffix(stamp, local_time(seconds - seconds % rounding));
}

int64_t LogDivision::periods_before(int64_t seconds, int64_t count) const {
  if (period < kDay) return seconds - count * period;
  tm local = local_time(seconds);
  if (period == kDay) {
    local.tm_mday -= static_cast<int>(count);
  } else {
    local.tm_mon -= static_cast<int>(count * (period / kMonth));
    local.tm_mday = 1;  // not every month has a 31st
  }
  local.tm_isdst = -1;  // mktime() finds out whether it was summer time then
  return mktime(&local);
}

bool LogDivision::is_file_suffix(const std::string& suffix) const {
  tm time{};
  // strptime() also reads numbers with too few digits. To find those, the time is formatted again.
  return strptime(suffix.c_str(), stamp, &time) && format_suffix(stamp, time) == suffix;
}

const LogDivision* find_log_division(int type) {
  for (const LogDivision& division : kDivisions) {
    if (division.type == type) return &division;
  }
  return nullptr;
}

std::optional<uint64_t> full_file_number(std::string_view suffix) {
  constexpr std::string_view kBefore = ".log.";
  if (!suffix.starts_with(kBefore)) return std::nullopt;
  uint64_t number = 0;
  const char* end = suffix.data() + suffix.size();
  const auto [rest, error] = std::from_chars(suffix.data() + kBefore.size(), end, number);
  if (error != std::errc() || rest != end) return std::nullopt;
  return number;
}

}  // namespace QOL_LIB
