// Dates and times, and their text: "2024-02-29", "07:05:00", "2024-02-29 07:05:00". They are there
// for servers of the backend: no record in this project has a date.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <ctime>

#include "commlib/ksb/runtime/text/text_tokens.h"

struct KsbDate {
  int16_t year_;
  uint8_t month_;  // from 1
  uint8_t day_;

  auto operator<=>(const KsbDate&) const = default;
};

// A time of day, or a duration: the hour goes from -999 to 999.
struct KsbTime {
  int16_t hour_;
  uint8_t minute_;
  uint8_t second_;

  auto operator<=>(const KsbTime&) const = default;
};

struct KsbDateTime {
  KsbDate date_;
  KsbTime time_;

  auto operator<=>(const KsbDateTime&) const = default;
};

// Read a value from a text. What follows the value in the text is ignored.
int32_t ksb_text_to_date(KsbDate* destination, const char* text);
int32_t ksb_text_to_time(KsbTime* destination, const char* text);
int32_t ksb_text_to_datetime(KsbDateTime* destination, const char* text);

// Write a value's text and its NUL.
int32_t ksb_date_to_text(char* buffer, size_t size, const KsbDate& value);
int32_t ksb_time_to_text(char* buffer, size_t size, const KsbTime& value);
int32_t ksb_datetime_to_text(char* buffer, size_t size, const KsbDateTime& value);

// Convert between the seconds since 1970, which these names call "time", and the local date and
// time. ksb_datetime_to_time() takes each time for standard time: while summer time is in force,
// the result is an hour late. Existing callers may rely on that.
int32_t ksb_time_to_datetime(KsbDateTime* destination, time_t seconds);
int32_t ksb_datetime_to_time(time_t* destination, const KsbDateTime& value);

// 1 when the first is later, -1 when it is earlier, 0 when they are equal.
int ksb_compare_date(const KsbDate& first, const KsbDate& second);
int ksb_compare_time(const KsbTime& first, const KsbTime& second);
int ksb_compare_datetime(const KsbDateTime& first, const KsbDateTime& second);

// Whether the calendar has the day. A month or a day of 0 is accepted, too.
bool ksb_is_valid_date(const KsbDate& date);

// Reads a text by a format of %Y %m %d %H %M %S and literal characters. Returns where it stopped,
// or null when the text does not fit.
const char* ksb_strptime(const char* text, const char* format, std::tm* fields);

// Read a value, or an array of them, from the text of an XML value. They work like the functions
// for numbers in text_numbers.h, but their default is a text.
inline constexpr auto& ksb_str_to_date = str_to_value<KsbDate, ksb_text_to_date>;
inline constexpr auto& ksb_str_to_time = str_to_value<KsbTime, ksb_text_to_time>;
inline constexpr auto& ksb_str_to_date_array = str_to_value_array<KsbDate, ksb_text_to_date>;
inline constexpr auto& ksb_str_to_time_array = str_to_value_array<KsbTime, ksb_text_to_time>;
