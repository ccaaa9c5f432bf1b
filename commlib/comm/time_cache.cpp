/*
 * Keeps the last tick as a number and as ready text, in two slots that updates fill in turn.
 */
#include "commlib/comm/time_cache.h"

#include <bit>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/os/time/time_text.h"
#include "commlib/qollib/thread/process_wide.h"

Comm_Time_Cache& Comm_Time_Cache::instance() {
  return QOL_LIB::ProcessWide<Comm_Time_Cache>::get();
}

void Comm_Time_Cache::delete_instance() { QOL_LIB::ProcessWide<Comm_Time_Cache>::destroy(); }

Comm_Time_Cache::Comm_Time_Cache() { update_time(QOL_OS::gettimeofday()); }

Comm_Time_Cache::Text Comm_Time_Cache::text_of(QOL_Time_Value time) {
  Text text{};
  QOL_OS::time_to_text(time, text.data(), text.size(),
                       QOL_OS::kTimeLocal | QOL_OS::kTimeNumeric | QOL_OS::kTimeToSeconds);
  return text;
}

void Comm_Time_Cache::update_time(QOL_Time_Value now) {
  microseconds_ = now.to_usec();
  // The 24 bytes are handled as three words because each word can be atomic, which the whole text
  // can't.
  const auto words = std::bit_cast<std::array<uint64_t, 3>>(text_of(now));
  const uint32_t next = updates_ + 1;
  for (size_t i = 0; i < words.size(); ++i) texts_[next % 2][i] = words[i];
  updates_ = next;
}

Comm_Time_Cache::Text Comm_Time_Cache::current_text() const {
  for (;;) {
    const uint32_t update = updates_;
    std::array<uint64_t, 3> words;
    for (size_t i = 0; i < words.size(); ++i) words[i] = texts_[update % 2][i];
    // With count 7 a reader uses slot 1. Update 8 writes slot 0, and slot 1 is written again only
    // after 8 is stored, so an unchanged count proves the words belong together.
    if (updates_ == update) return std::bit_cast<Text>(words);
  }
}
