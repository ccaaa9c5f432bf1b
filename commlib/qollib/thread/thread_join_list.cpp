/*
 * Keeps one list of threads for the process and joins those that meet a condition. Callers add
 * threads under the lock, and a wait moves the matching entries out under the same lock. The joins
 * then run without it, so other threads can use the list meanwhile.
 */
#include "commlib/qollib/thread/thread_join_list.h"

#include <algorithm>
#include <iterator>

QOL_Thread_Join_List* QOL_Thread_Join_List::instance() {
  static auto* const list = new QOL_Thread_Join_List;  // never deleted: threads may outlast main()
  return list;
}

void QOL_Thread_Join_List::delete_instance() {
  QOL_Thread_Join_List* list = instance();
  const std::lock_guard guard(list->mutex_);
  list->entries_.clear();
}

void QOL_Thread_Join_List::add(const QOL_OS::Thread& thread, int32_t group_id) {
  const std::lock_guard guard(mutex_);
  entries_.push_back({thread, group_id});
}

template <typename Condition>
void QOL_Thread_Join_List::wait_if(Condition is_meant) {
  std::vector<Entry> meant;
  {
    const std::lock_guard guard(mutex_);
    // Keeps the order within both parts. With groups 7, 8, 7, wait_group(7) leaves the 8 and joins
    // the first thread, then the third.
    const auto first = std::stable_partition(entries_.begin(), entries_.end(),
                                             [&](const Entry& entry) { return !is_meant(entry); });
    std::move(first, entries_.end(), std::back_inserter(meant));
    entries_.erase(first, entries_.end());
  }
  for (const Entry& entry : meant) QOL_OS::pthread_join(entry.thread);
}

void QOL_Thread_Join_List::wait_all() {
  wait_if([](const Entry&) { return true; });
}

void QOL_Thread_Join_List::wait_group(int32_t group_id) {
  wait_if([&](const Entry& entry) { return entry.group_id == group_id; });
}
