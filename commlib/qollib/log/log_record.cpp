/*
 * Builds a line in one fixed array without allocating memory. format() starts at length 0, lets
 * add_head() append the chosen pieces, and puts the message behind them; length_ marks the end
 * throughout.
 */
#include "commlib/qollib/log/log_record.h"

#include <stdio.h>
#include <string.h>

#include <algorithm>
#include <charconv>

#include "commlib/qollib/log/log_level.h"
#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/thread/thread.h"
#include "commlib/qollib/os/time/time_text.h"

void QOL_LogTrace_Record::format(const QOL_LIB::LogHead& head, int level, QOL_Time_Value time,
                                 const char* format, va_list arguments) {
  length_ = 0;
  add_head(head, level, time);
  const size_t room = kMostText - length_;
  // After a head of 60 bytes, room is 4033. A message of 5000 bytes makes vsnprintf() return 5000,
  // but length_ grows by 4033 to 4093, which leaves one byte for end_line(). A negative result, an
  // error, adds no message.
  const int wanted = vsnprintf(text_ + length_, room + 1, format, arguments);
  length_ += std::min<size_t>(std::max(wanted, 0), room);
}

void QOL_LogTrace_Record::add_head(const QOL_LIB::LogHead& head, int level, QOL_Time_Value time) {
  if (head.pieces & QOL_LIB::kLogHeadTime) {
    length_ += strlen(QOL_OS::timestamp_text(time, text_ + length_, kMostText - length_));
  }
  const std::string_view name = QOL_LIB::log_level_name(level);
  // A number that is no level gets no empty brackets.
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

// A head is far shorter than text_, so add() and add_number() don't check the room.
void QOL_LogTrace_Record::add(std::string_view text) {
  memcpy(text_ + length_, text.data(), text.size());
  length_ += text.size();
}

void QOL_LogTrace_Record::add_number(const char* before, uint64_t number) {
  add(before);
  // to_chars() writes no NUL; its end pointer gives the new length.
  length_ = std::to_chars(text_ + length_, text_ + kMostText, number).ptr - text_;
  add("]");
}
