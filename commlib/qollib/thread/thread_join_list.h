// QOL_Thread_Join_List: the threads that a process joins when it ends.
//
//   QOL_Thread_Join_List::instance()->add(task);
//   ...
//   QOL_Thread_Join_List::instance()->wait_all();
#pragma once

#include <cstdint>
#include <mutex>
#include <vector>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/thread/thread_task.h"

class QOL_Thread_Join_List : public QOL_NON_Copyable {
 public:
  static QOL_Thread_Join_List* instance();
  static void delete_instance();  // only forgets the threads that are still listed

  void add(const QOL_OS::Thread& thread, int32_t group_id);
  void add(const Qol_Thread_Task& task) { add(task.thread(), task.group_id()); }

  // Join the threads in the order they were added, and remove them from the list.
  void wait_all();
  void wait_group(int32_t group_id);

 private:
  struct Entry {
    QOL_OS::Thread thread;
    int32_t group_id;
  };

  template <typename Condition>
  void wait_if(Condition is_meant);

  std::mutex mutex_;
  std::vector<Entry> entries_;
};
