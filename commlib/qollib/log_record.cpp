/*
 * Builds a log line in one fixed buffer: first the pieces of the head that the bits in `pieces`
 * ask for, then the caller's printf text. `length_` is the cursor that the steps share: they write
 * at it and move it on, so the order of the calls is the order in the line.
 */
#include "commlib/qollib/log_record.h"

#include <stdio.h>
#include <string.h>

#include <algorithm>
#include <charconv>

#include "commlib/qollib/log_level.h"
#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/thread.h"
#include "commlib/qollib/os/time_text.h"

namespace {

// The stamp of `time`. Local time is worked out once a second: it costs more than all
// the rest of a head.
std::string_view stamp(QOL_Time_Value time) {
  // Thread-local, so no lock is needed. The view returned holds only until the next call on the
  // same thread; add() copies it at once.
  thread_local int32_t second = -1;
  thread_local char text[sizeof("2026-12-12 09:03:13.123456")];
  constexpr size_t kLength = sizeof(text) - 1;
  if (time.seconds() != second) {
    QOL_OS::timestamp_text(time, text, sizeof(text));
    second = time.seconds();
  }
  int32_t rest = time.microseconds();
  // Writes six digits from the last one back, with leading zeros: 42 becomes 000042.
  for (size_t digit = kLength; digit-- > kLength - 6; rest /= 10) text[digit] = '0' + rest % 10;
  return {text, kLength};
}

}  // namespace

void QOL_LogTrace_Record::format(const QOL_LIB::LogHead& head, int level, QOL_Time_Value time,
                                 const char* format, va_list arguments) {
  length_ = 0;
  add_head(head, level, time);
  const size_t room = kMostText - length_;
  // vsnprintf() returns the length of the uncut text, or a negative number on failure, so the
  // count is held between 0 and `room`. The extra byte is for the final null.
  const int wanted = vsnprintf(text_ + length_, room + 1, format, arguments);
  length_ += std::min<size_t>(std::max(wanted, 0), room);
}

void QOL_LogTrace_Record::add_head(const QOL_LIB::LogHead& head, int level, QOL_Time_Value time) {
  if (head.pieces & QOL_LIB::kLogHeadTime) add(stamp(time));
  const std::string_view name = QOL_LIB::log_level_name(level);
  if (head.pieces & QOL_LIB::kLogHeadLevel && !name.empty()) {
    add("[");
    add(name);
    add("]");
  }
  if (head.pieces & QOL_LIB::kLogHeadSecondCounter) add_number("[", head.second_counter);
  if (head.pieces & QOL_LIB::kLogHeadFirstCounter) add_number("[", head.first_counter);
  if (head.pieces & QOL_LIB::kLogHeadProcess) add_number("[PID:", QOL_OS::getpid());
  if (head.pieces & QOL_LIB::kLogHeadThread) add_number("[TID:", QOL_OS::pthread_self());
}

// A head is far shorter than the room, so these need not look at it.
void QOL_LogTrace_Record::add(std::string_view text) {
  memcpy(text_ + length_, text.data(), text.size());
  length_ += text.size();
}

void QOL_LogTrace_Record::add_number(const char* before, uint64_t number) {
  add(before);
  length_ = std::to_chars(text_ + length_, text_ + kMostText, number).ptr - text_;
  add("]");
}
