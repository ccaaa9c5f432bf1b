#include "commlib/qollib/text/parse_time.h"

#include <cstring>
#include <iterator>

namespace QOL_LIB {
namespace {

// Where each number begins in the text, or -1 if the layout has no such number. The year is at 0.
struct Places {
  int month, day, hour, minute, second, microsecond;
};
constexpr Places kPlaces[] = {
    {4, 6, -1, -1, -1, -1}, {4, 6, 8, 10, 12, -1},  {5, 8, -1, -1, -1, -1},
    {5, 8, 11, 14, 17, -1}, {5, 8, 11, 14, 17, 20},
};

const Places* places_of(int layout) {
  const bool is_known = layout >= 0 && layout < static_cast<int>(std::size(kPlaces));
  return is_known ? &kPlaces[layout] : nullptr;
}

// Reads up to `digits` digits at `place`. Stops at the end of the text.
int number(const char* text, int length, int place, int digits) {
  int value = 0;
  for (int i = place; place >= 0 && i < place + digits && i < length; ++i) {
    value = value * 10 + (text[i] - '0');
  }
  return value;
}

}  // namespace

void parse_time_fields(int layout, const char* text, tm* fields, uint32_t* microseconds) {
  if (microseconds) *microseconds = 0;
  const Places* at = places_of(layout);
  if (!at) return;
  const int length = static_cast<int>(strnlen(text, sizeof("YYYY-MM-DD hh:mm:ss.uuuuuu")));
  fields->tm_year = number(text, length, 0, 4) - 1900;
  fields->tm_mon = number(text, length, at->month, 2) - 1;
  fields->tm_mday = number(text, length, at->day, 2);
  fields->tm_hour = number(text, length, at->hour, 2);
  fields->tm_min = number(text, length, at->minute, 2);
  fields->tm_sec = number(text, length, at->second, 2);
  fields->tm_isdst = 0;
  if (microseconds) *microseconds = static_cast<uint32_t>(number(text, length, at->microsecond, 6));
}

time_t parse_time(int layout, const char* text) {
  if (!places_of(layout)) return -1;
  tm fields{};
  parse_time_fields(layout, text, &fields);
  fields.tm_isdst = -1;  // mktime() finds out whether it was summer time then
  return mktime(&fields);
}

}  // namespace QOL_LIB
