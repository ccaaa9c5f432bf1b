// StatFile: the file in which a server counts, and which other processes read. It lies in C:\Temp\,
// which is a folder below the drive root (drive_root.h).
//
//   head
//   items
//   classify descriptions   what the classify id of each item means; not every file has these
//   metric descriptions     what each item counts; not every file has these
//
// Behind the head, each line stands for two areas: one for the live items, and one for their
// snapshot. An area is a shm_vector of 65536 elements. Log lines call an area of the live items
// "sandy", and one of the snapshot "mandy".
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "commlib/qollib/memory/mapped_file.h"
#include "commlib/qollib/memory/shm_vector.h"
#include "commlib/qollib/thread/locks/file_lock.h"

// The key of an item. The app is mostly a game. The classify id divides a statistic further, for
// example by the command of the frames.
struct QOL_STATUS_ITEM_ID {
  uint32_t statics_id_ = 0;
  uint32_t app_id_ = 0;
  uint32_t classify_id_ = 0;

  friend bool operator==(const QOL_STATUS_ITEM_ID&, const QOL_STATUS_ITEM_ID&) = default;
};

struct QOL_STATUS_ITEM {
  // Items of a type above kCounter are gauges: they stay when a new period begins.
  enum Type : uint32_t { kDeclared = 0, kCounter = 1, kGauge = 11 };

  QOL_STATUS_ITEM_ID item_id_;
  uint32_t item_type_ = kCounter;
  uint64_t counter_ = 0;
};
static_assert(sizeof(QOL_STATUS_ITEM) == 24);

struct QOL_STATUS_DESC {
  char text_[128] = {};  // a damaged file may lack the NUL
};

// Times are seconds since 1970.
struct QOL_STATUS_HEAD {
  uint32_t start_time_;
  uint32_t copy_time_;   // of the snapshot
  uint32_t head_value_;  // for whatever the server wants to tell
  uint32_t reserved_;
};

// The live items or their snapshot. The descriptions of an item have the same position as the item.
struct StatTable {
  using Descriptions = std::optional<QOL_LIB::shm_vector<QOL_STATUS_DESC>>;

  void push_back(const QOL_STATUS_ITEM& item);
  void assign(const StatTable& other);

  // Removes the items for which `stays` returns false. Its second argument is the position that the
  // item gets if it stays.
  void keep_if(const std::function<bool(const QOL_STATUS_ITEM&, size_t position)>& stays);

  std::optional<QOL_LIB::shm_vector<QOL_STATUS_ITEM>> items;
  Descriptions classify;
  Descriptions metric;
};

struct StatFileOptions {
  bool multi_thread = true;
  bool with_classify = false;
  bool read_only = false;
  bool with_metric = false;  // adds the classify descriptions, too
  bool restore = false;      // goes on with an old file of the same size; any other begins anew
};

class StatFile {
 public:
  static constexpr size_t kCapacity = 65536;
  static size_t size_of(bool with_classify, bool with_metric);

  // May be called once. Returns 0; -1 if the file can't be mapped or has a writer already; -2 or -3
  // if the live items or the snapshot are damaged; -4 or -5 if their descriptions are.
  int open(const std::string& name, const StatFileOptions& options);

  QOL_STATUS_HEAD& head() const { return *static_cast<QOL_STATUS_HEAD*>(memory_.addr()); }

  StatTable live;
  StatTable snapshot;

 private:
  bool become_the_writer(const std::string& name);
  bool make_room(size_t size, uint64_t* old_size);
  int open_areas(const StatFileOptions& options, bool restore);

  // The lock has a handle of its own. The mapping of a killed process can live a moment longer than
  // the process. If its handle had the lock, a server that is restarted at once would not get it.
  QOL_File_Lock writer_lock_;
  QOL_Named_Shm memory_;
};
