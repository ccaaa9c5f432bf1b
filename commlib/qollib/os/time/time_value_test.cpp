#include "commlib/qollib/os/time/time_value.h"

#include <gtest/gtest.h>

#include "commlib/qollib/os/time/time_conversion.h"

namespace {

using Time = QOL_Time_Value;

static_assert(Time(1, 600000) + Time(2, 700000) == Time(4, 300000));
static_assert(Time(1, 600000) + Time(INT32_MAX) == Time(INT32_MAX, 600000), "and not 1901");
static_assert(Time(3) - Time(1, 1) == Time(1, 999999));
static_assert(Time(1) - Time(2, 500000) == Time(0), "operators clamp");
static_assert(Time::subtract(Time(1), Time(2, 500000), false) == Time(-1, -500000));

static_assert(Time(1, 999).to_msec() == 1000);
static_assert(Time(0, -1500).to_msec() == -1);
static_assert(Time(0, 999).to_msec_nonzero() == 1 && Time(0).to_msec_nonzero() == 0);
static_assert(Time(2000000000, 5).to_msec_unsigned() == 2000000000000);

static_assert(Time(0, 1).is_positive() && !Time(0).is_positive() && !Time(-1, 1).is_positive());
static_assert(Time(1, 999999) < Time(2) && Time(2, 1) > Time(2) && Time(2) >= Time(2));

static_assert(QOL_OS::msec_to_time_value(-1500) == Time(-1, -500000));
static_assert(QOL_OS::filetime_to_time_value(116444736000000000 + 15000010) == Time(1, 500001));
static_assert(QOL_OS::filetime_to_time_value(1) == Time(0), "before 1970");
static_assert(QOL_OS::timespec_to_time_value({5, 1999}) == Time(5, 1));
static_assert(QOL_OS::time_value_to_timespec(Time(5, 1)).tv_nsec == 1000);

TEST(TimeValue, IsSetFromWholeUnits) {
  Time value;
  value.set_msec(61500);
  EXPECT_EQ(value, Time(61, 500000));
  value.set_usec(2000003);
  EXPECT_EQ(value, Time(2, 3));
  value += Time(0, 999997);
  EXPECT_EQ(value, Time(3));
  value -= Time(5);
  EXPECT_EQ(value, Time(0));
}

}  // namespace
