// What the operations of records and of their buffers return: 0, or the first of these that arose.
#pragma once

#include <cstdint>

namespace ksb {

enum Result : int32_t {
  kOk = 0,
  kOutputFull = -1,
  kInputShort = -2,
  kTextTooLong = -3,
  kTextEmpty = -4,         // not even a NUL
  kTextUnterminated = -5,  // no NUL at its end, or one before it
  kCountNegative = -6,
  kCountTooLarge = -7,
  kNullPointer = -8,
  kVersionTooLow = -9,  // reserved: nothing returns it, because every record has a version 1
  kNotAnAddress = -12,
  kNotATime = -13,
  kNotADate = -14,
  kNotADateTime = -15,
  kNotACalendarTime = -16,
  kNoBuffer = -19,
  kVersionUnsupported = -20,
  kNumberOutOfRange = -21,
  kCannotRead = -22,
  kCannotWrite = -23,
  kShortFile = -24,
  kWriteFailed = -25,
  kOutOfMemory = -26,
  kNotXml = -27,
  kNoElement = -28,
  kNoDigits = -29,
  kNameNotNumber = -30,
};

}  // namespace ksb
