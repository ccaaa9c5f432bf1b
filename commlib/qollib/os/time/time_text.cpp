#include "commlib/qollib/os/time/time_text.h"

#include <errno.h>
#include <stdio.h>

#include <algorithm>
#include <cstring>

#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/time/clock.h"

namespace QOL_OS {
namespace {

// Not strftime(): the game's locale would change the names.
constexpr char kWeekdays[][4] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
constexpr char kMonths[][4] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                               "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};

tm local_parts(time_t seconds) {
  tm parts{};
  localtime_r(&seconds, &parts);
  return parts;
}

tm utc_parts(time_t seconds) {
  tm parts{};
  gmtime_r(&seconds, &parts);
  return parts;
}

}  // namespace

char* time_to_text(QOL_Time_Value value, char* buffer, size_t length, uint32_t flags) {
  if (!(flags & (kTimeLocal | kTimeUtc)) || !(flags & (kTimeNumeric | kTimeTextual)) ||
      !(flags & (kTimeToMicroseconds | kTimeToSeconds | kTimeToDate))) {
    errno = kInvalid;
    return nullptr;
  }
  const tm parts = flags & kTimeLocal ? local_parts(value.seconds()) : utc_parts(value.seconds());

  char text[64];
  int used = 0;
  size_t needed = 0;
  if (flags & kTimeNumeric) {
    used = snprintf(text, sizeof(text), "%4d-%02d-%02d", parts.tm_year + 1900, parts.tm_mon + 1,
                    parts.tm_mday);
  } else {
    used = snprintf(text, sizeof(text), "%3s %3s %2d %04d", kWeekdays[parts.tm_wday],
                    kMonths[parts.tm_mon], parts.tm_mday, parts.tm_year + 1900);
    needed = 25;
  }
  if (flags & (kTimeToMicroseconds | kTimeToSeconds)) {
    used += snprintf(text + used, sizeof(text) - used, " %02d:%02d:%02d", parts.tm_hour,
                     parts.tm_min, parts.tm_sec);
  }
  if (flags & kTimeToMicroseconds) {
    used += snprintf(text + used, sizeof(text) - used, ".%06d", value.microseconds());
  }

  needed = std::max<size_t>(needed, used + 1);
  if (length < needed) return nullptr;
  memcpy(buffer, text, used + 1);
  return buffer;
}

char* timestamp_text(QOL_Time_Value value, char* buffer, size_t length) {
  // The text of the second is kept, since many lines share it. For each new text, localtime_r()
  // takes a lock that all threads share.
  thread_local int32_t known_second = 0;
  thread_local char text[27] = "";
  if (text[0] == '\0' || known_second != value.seconds()) {
    known_second = value.seconds();
    QOL_Time_Value(known_second)
        .to_text(text, sizeof(text), kTimeLocal | kTimeNumeric | kTimeToMicroseconds);
  }
  int32_t rest = value.microseconds();
  for (int digit = 25; digit >= 20; --digit, rest /= 10) text[digit] = '0' + rest % 10;

  if (length == 0) return buffer;
  const size_t copied = std::min(length, sizeof(text)) - 1;
  memcpy(buffer, text, copied);
  buffer[copied] = '\0';
  return buffer;
}

char* time_to_iso_text(QOL_Time_Value value, char* buffer, size_t length) {
  const tm parts = utc_parts(value.seconds());
  snprintf(buffer, length, "%4d-%02d-%02dT%02d:%02d:%02d.%06dZ", parts.tm_year + 1900,
           parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec,
           value.microseconds());
  return buffer;
}

int32_t timezone_offset() {
  return static_cast<int32_t>(local_parts(gettimeofday().seconds()).tm_gmtoff);
}

bool is_same_day(time_t a, time_t b) {
  const tm first = local_parts(a);
  const tm second = local_parts(b);
  return first.tm_year == second.tm_year && first.tm_yday == second.tm_yday;
}

}  // namespace QOL_OS

char* QOL_Time_Value::to_text(char* buffer, size_t length, uint32_t flags) const {
  return QOL_OS::time_to_text(*this, buffer, length, flags);
}
