// StatFile: the file in C:\Temp\ that holds a server's counts, where other processes read them.
//
//   head
//   items                   the live ones, and their snapshot
//   classify descriptions   of both, if the file has any descriptions
//   metric descriptions     of both, if it has these too
//
// Each of the six areas is a shm_vector of 65536.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "commlib/qollib/memory/mapped_file.h"
#include "commlib/qollib/memory/shm_vector.h"
#include "commlib/qollib/thread/locks/file_lock.h"

struct QOL_STATUS_ITEM_ID {
  uint32_t statics_id_ = 0;
  uint32_t app_id_ = 0;
  uint32_t classify_id_ = 0;

  friend bool operator==(const QOL_STATUS_ITEM_ID&, const QOL_STATUS_ITEM_ID&) = default;
};

struct QOL_STATUS_ITEM {
  // Types above kCounter are carried into the next period.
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
  uint32_t head_value_;  // the server's own
  uint32_t reserved_;
};

// The live items or their snapshot, with the descriptions that go with them, position by position.
struct StatTable {
  using Descriptions = std::optional<QOL_LIB::shm_vector<QOL_STATUS_DESC>>;

  void push_back(const QOL_STATUS_ITEM& item);
  void assign(const StatTable& other);

  // Asks about each item in turn, with the position that it gets if it stays.
  void keep_if(const std::function<bool(const QOL_STATUS_ITEM&, size_t position)>& stays);

  std::optional<QOL_LIB::shm_vector<QOL_STATUS_ITEM>> items;
  Descriptions classify;
  Descriptions metric;
};

struct StatFileOptions {
  bool multi_thread = true;
  bool with_classify = false;
  bool read_only = false;
  bool with_metric = false;  // brings the classify descriptions with it
  bool restore = false;      // a writer goes on with the items of a file of the right size
};

class StatFile {
 public:
  static constexpr size_t kCapacity = 65536;
  static size_t size_of(bool with_classify, bool with_metric);

  // Once. 0; -1 when it can't be mapped or has a writer already; when an area is damaged, -2 and
  // -3 for the live items and the snapshot, -4 and -5 for their descriptions.
  int open(const std::string& name, const StatFileOptions& options);

  QOL_STATUS_HEAD& head() const { return *static_cast<QOL_STATUS_HEAD*>(memory_.addr()); }

  StatTable live;
  StatTable snapshot;

 private:
  bool become_the_writer(const std::string& name);
  int open_areas(const StatFileOptions& options, bool restore);

  // Not on the mapping's handle: a mapping can outlast its killed process for a moment, and would
  // keep the lock from a successor that starts at once.
  QOL_File_Lock writer_lock_;
  QOL_Named_Shm memory_;
};
