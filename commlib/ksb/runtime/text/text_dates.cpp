#include "commlib/ksb/runtime/text/text_dates.h"

#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "commlib/ksb/runtime/result.h"

namespace {

bool within(int value, int lowest, int highest) { return lowest <= value && value <= highest; }

bool is_valid_time(int hour, int minute, int second) {
  return within(hour, -999, 999) && within(minute, 0, 59) && within(second, 0, 59);
}

// The fields are checked before they are narrowed: a year of 67560 must not turn into 2024.
bool take_date(const std::tm& fields, KsbDate* date) {
  const int year = fields.tm_year + 1900, month = fields.tm_mon + 1, day = fields.tm_mday;
  if (!within(year, -9999, 9999) || !within(month, 0, 12) || !within(day, 0, 31)) return false;
  *date = {static_cast<int16_t>(year), static_cast<uint8_t>(month), static_cast<uint8_t>(day)};
  return ksb_is_valid_date(*date);
}

bool take_time(const std::tm& fields, KsbTime* time) {
  if (!is_valid_time(fields.tm_hour, fields.tm_min, fields.tm_sec)) return false;
  *time = {static_cast<int16_t>(fields.tm_hour), static_cast<uint8_t>(fields.tm_min),
           static_cast<uint8_t>(fields.tm_sec)};
  return true;
}

// Reads a number, which may have blanks and a sign before it. Returns where the number ends, or
// null if there is none.
const char* read_number(const char* text, int* number) {
  constexpr long kMost = 1'000'000'000;
  char* end = nullptr;
  const long value = std::strtol(text, &end, 10);
  if (end == text || value < -kMost || value > kMost) return nullptr;
  *number = static_cast<int>(value);
  return end;
}

// The field that each conversion fills, and the number that std::tm stores there as 0.
constexpr struct {
  char conversion;
  int std::tm::*field;
  int stored_as_0;
} kConversions[] = {
    {'Y', &std::tm::tm_year, 1900}, {'m', &std::tm::tm_mon, 1}, {'d', &std::tm::tm_mday, 0},
    {'H', &std::tm::tm_hour, 0},    {'M', &std::tm::tm_min, 0}, {'S', &std::tm::tm_sec, 0},
};

const char* read_field(const char* text, char conversion, std::tm* fields) {
  for (const auto& known : kConversions) {
    if (known.conversion != conversion) continue;
    int number = 0;
    text = read_number(text, &number);
    fields->*known.field = number - known.stored_as_0;
    return text;
  }
  return nullptr;
}

int compare(std::strong_ordering order) { return order > 0 ? 1 : order < 0 ? -1 : 0; }

}  // namespace

const char* ksb_strptime(const char* text, const char* format, std::tm* fields) {
  const auto is_space = [](char c) { return std::isspace(static_cast<unsigned char>(c)) != 0; };
  for (; text && *format; ++format) {
    if (is_space(*format)) {
      while (is_space(*text)) ++text;
    } else if (*format == '%') {
      text = read_field(text, *++format, fields);
    } else {
      text = *text == *format ? text + 1 : nullptr;
    }
  }
  return text;
}

bool ksb_is_valid_date(const KsbDate& date) {
  const int year = date.year_;
  const bool leap = year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
  const int days[] = {31, 31, leap ? 29 : 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
  return within(year, -9999, 9999) && date.month_ <= 12 && date.day_ <= days[date.month_];
}

int32_t ksb_text_to_date(KsbDate* destination, const char* text) {
  std::tm fields{};
  return ksb_strptime(text, "%Y-%m-%d", &fields) && take_date(fields, destination) ? 0
                                                                                   : ksb::kNotADate;
}

int32_t ksb_text_to_time(KsbTime* destination, const char* text) {
  std::tm fields{};
  return ksb_strptime(text, "%H:%M:%S", &fields) && take_time(fields, destination) ? 0
                                                                                   : ksb::kNotATime;
}

int32_t ksb_text_to_datetime(KsbDateTime* destination, const char* text) {
  std::tm fields{};
  KsbDateTime value{};
  if (!ksb_strptime(text, "%Y-%m-%d %H:%M:%S", &fields) || !take_date(fields, &value.date_) ||
      !take_time(fields, &value.time_)) {
    return ksb::kNotADateTime;
  }
  *destination = value;
  return 0;
}

int32_t ksb_date_to_text(char* buffer, size_t size, const KsbDate& value) {
  if (!buffer || size == 0) return ksb::kNoBuffer;
  const int length =
      std::snprintf(buffer, size, "%4d-%02d-%02d", value.year_, value.month_, value.day_);
  return static_cast<size_t>(length) < size ? 0 : ksb::kOutputFull;
}

int32_t ksb_time_to_text(char* buffer, size_t size, const KsbTime& value) {
  if (!buffer || size == 0) return ksb::kNoBuffer;
  const int length =
      std::snprintf(buffer, size, "%02d:%02d:%02d", value.hour_, value.minute_, value.second_);
  return static_cast<size_t>(length) < size ? 0 : ksb::kOutputFull;
}

// If the date and the blank fill the buffer exactly, no buffer is left for the time, and the result
// is kNoBuffer instead of kOutputFull.
int32_t ksb_datetime_to_text(char* buffer, size_t size, const KsbDateTime& value) {
  if (const int32_t result = ksb_date_to_text(buffer, size, value.date_)) return result;
  char* blank = buffer + std::strlen(buffer);
  const size_t room = buffer + size - (blank + 1);
  if (const int32_t result = ksb_time_to_text(blank + 1, room, value.time_)) return result;
  *blank = ' ';  // comes last: if the time doesn't fit, the text ends with the date
  return 0;
}

int32_t ksb_time_to_datetime(KsbDateTime* destination, time_t seconds) {
  std::tm fields{};
  if (!localtime_r(&seconds, &fields)) return ksb::kNotACalendarTime;
  KsbDateTime value{};
  if (!take_date(fields, &value.date_) || !take_time(fields, &value.time_))
    return ksb::kNotADateTime;
  *destination = value;
  return 0;
}

int32_t ksb_datetime_to_time(time_t* destination, const KsbDateTime& value) {
  const auto& [date, time] = value;
  if (!ksb_is_valid_date(date) || !is_valid_time(time.hour_, time.minute_, time.second_)) {
    return ksb::kNotADateTime;
  }
  std::tm fields{};
  fields.tm_year = date.year_ - 1900;
  fields.tm_mon = date.month_ - 1;
  fields.tm_mday = date.day_;
  fields.tm_hour = time.hour_;
  fields.tm_min = time.minute_;
  fields.tm_sec = time.second_;
  const time_t seconds = std::mktime(&fields);
  if (seconds == -1) return ksb::kNotADateTime;
  *destination = seconds;
  return 0;
}

int ksb_compare_date(const KsbDate& first, const KsbDate& second) {
  return compare(first <=> second);
}
int ksb_compare_time(const KsbTime& first, const KsbTime& second) {
  return compare(first <=> second);
}
int ksb_compare_datetime(const KsbDateTime& first, const KsbDateTime& second) {
  return compare(first <=> second);
}
