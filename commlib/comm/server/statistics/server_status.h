// QOL_Server_Status: a server's counters and gauges, kept in a file that other processes read.
//
//   status.init_status("KYT_20039_7.STAT", {.restore = true});     // the server
//   status.increase_one(kFramesReceived, game_id, command);
//   status.periodic_copy_counter(now);                             // every five minutes, or sooner
//
//   reader.attach_status("KYT_20039_7.STAT");                      // a monitoring agent
//   reader.copy_counters_out(&rows, /*from_snapshot=*/true);
//
// A counter begins at 0 every five minutes; a gauge keeps its value. Only one process may write a
// file. Any of its threads may count, unless the options say that only one thread does.
//
// The functions that write return 0; -1 before init_status(), for a filtered id, and for a new key
// if the file is full; or -2 if the file is read-only. Counting never throws.
#pragma once

#include <atomic>
#include <cstdint>
#include <iosfwd>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "commlib/comm/server/statistics/stat_file.h"
#include "commlib/qollib/thread/locks/thread_mutex.h"

struct QOL_STATUS_ITEM_INFO {
  QOL_STATUS_ITEM status_item_;
  char item_name_[65] = {};  // for the reader to fill in
  char classify_desc_[128] = {};
  char metric_desc_[128] = {};
};

class QOL_Server_Status : public QOL_NON_Copyable {
 public:
  // A classify id of 0 is stored as this number. Only set_counter_ex() stores it as 0.
  static constexpr uint32_t kUnclassified = 0xFFFFFFFE;

  // For servers that count in a file of their own. The framework doesn't use this object: it counts
  // in Comm_Stat_Monitor::instance().
  static QOL_Server_Status& instance();
  static void set_instance(std::unique_ptr<QOL_Server_Status> status);
  static void delete_instance() { set_instance(nullptr); }

  virtual ~QOL_Server_Status() = default;

  // Opens the file. Returns 0, or the result of StatFile::open(). After a success, further calls of
  // this function and of attach_status() do nothing and return 0. A derived class gets the two hook
  // values in initialize_hook().
  int init_status(const std::string& name, const StatFileOptions& options, uint64_t hook1 = 0,
                  uint64_t hook2 = 0);
  // Opens the file to read it. Nothing can be counted. With `read_only` false, this function opens
  // the file as a writer that restores: it makes a missing file, begins one of another size anew,
  // and keeps servers from counting there meanwhile.
  int attach_status(const std::string& name, bool with_classify = false, bool read_only = true,
                    bool with_metric = false);
  static size_t stat_file_size(bool with_classify, bool with_metric) {
    return StatFile::size_of(with_classify, with_metric);
  }

  // Short forms of add_to_counter() and set_counter(). While is_counting() is false, they do
  // nothing and return 0.
  int increase_one(uint32_t id, uint32_t app = 0, uint32_t classify = 0,
                   const char* description = nullptr) {
    return increase_counter(id, app, classify, 1, description);
  }
  int increase_counter(uint32_t id, uint64_t number) { return increase_counter(id, 0, 0, number); }
  int increase_counter(uint32_t id, uint32_t app, uint64_t number) {
    return increase_counter(id, app, 0, number);
  }
  int increase_counter(uint32_t id, uint32_t app, uint32_t classify, uint64_t number,
                       const char* description = nullptr) {
    return is_counting() ? add_to_counter({id, app, classify}, number, description) : 0;
  }
  int set_gauge(uint32_t id, uint64_t value) { return set_gauge(id, 0, 0, value); }
  int set_gauge(uint32_t id, uint32_t app, uint64_t value) { return set_gauge(id, app, 0, value); }
  int set_gauge(uint32_t id, uint32_t app, uint32_t classify, uint64_t value,
                const char* description = nullptr) {
    return is_counting() ? set_counter({id, app, classify}, value, description) : 0;
  }

  // `description` tells what the classify id means. It may be null, and is cut to 127 characters.
  int add_to_counter(QOL_STATUS_ITEM_ID key, uint64_t number, const char* description = nullptr);
  int set_counter(QOL_STATUS_ITEM_ID key, uint64_t value, const char* description = nullptr);
  int set_counter_ex(QOL_STATUS_ITEM_ID key, uint64_t value, const char* description,
                     uint32_t type);

  // These describe an item without counting. They return -3 if the file has no such descriptions.
  // set_classify_desc() sets the item's type to kDeclared. set_metric_desc() does so only for a new
  // item, and once the file is full it fails for every key, even a known one.
  int set_classify_desc(QOL_STATUS_ITEM_ID key, const char* description);
  int set_metric_desc(QOL_STATUS_ITEM_ID key, const char* description);

  int set_head_value(uint32_t value);

  // Removes the items with these ids. They are not counted any more, until another call leaves them
  // out of its list.
  void set_filter_statics_id(std::span<const uint32_t> ids);

  // Copies the live items into the snapshot. If `now` (in seconds since 1970) lies in a new period
  // of five minutes, then removes all live items but the gauges.
  void periodic_copy_counter(uint64_t now);

  // These read the live items. If there is no such item, or no file, they return 0. An item that
  // was counted with a classify id of 0 is found under kUnclassified.
  uint64_t get_counter(uint32_t id, uint32_t app, uint32_t classify) const;
  uint64_t counter_count() const;
  QOL_STATUS_HEAD get_status_head() const;
  uint32_t last_copy_time() const { return get_status_head().copy_time_; }

  // These hand out all items, as rows or as text. They always return 0.
  int copy_counters_out(std::vector<QOL_STATUS_ITEM_INFO>* rows, bool from_snapshot) const;
  int dump_status_to_log(int level, bool from_snapshot) const;
  int dump_status_to_string(std::ostream& out, bool from_snapshot) const;
  // Writes the live counters and gauges as metrics for Prometheus, and leaves out items of other
  // types. Prometheus can't read the first line of either text, so the caller must skip that line.
  // Always returns 0.
  int dump_status_for_prom(std::ostream& counters, std::ostream& gauges) const;

 protected:
  virtual void initialize_hook(uint64_t /*hook1*/, uint64_t /*hook2*/) {}
  virtual bool is_counting() const { return true; }

 private:
  struct KeyHash {
    size_t operator()(const QOL_STATUS_ITEM_ID& key) const;
  };

  QOL_Lock_Base& lock() const {
    return multi_thread_ ? static_cast<QOL_Lock_Base&>(mutex_) : no_mutex_;
  }
  int initialize(const std::string& name, const StatFileOptions& options);
  int refusal() const { return !initialized_ ? -1 : read_only_ ? -2 : 0; }
  template <class Change>
  int update(QOL_STATUS_ITEM_ID key, const char* description, Change change);
  std::optional<size_t> find_or_add_index(QOL_STATUS_ITEM_ID key, uint32_t new_type);
  bool has_room_for(QOL_STATUS_ITEM_ID key) const;
  void copy_stat_counter();
  void rebuild_stat_index();
  void keep_live_items(const std::function<bool(const QOL_STATUS_ITEM&)>& stays);
  std::vector<QOL_STATUS_ITEM> items(bool from_snapshot) const;

  std::atomic<bool> multi_thread_{true};
  mutable QOL_Thread_Light_Mutex mutex_;
  mutable QOL_Null_Mutex no_mutex_;

  std::unique_ptr<StatFile> file_;
  bool initialized_ = false;
  bool read_only_ = false;
  uint64_t last_period_time_ = 0;
  // The position of each live item. Only a writer has this index.
  std::unordered_map<QOL_STATUS_ITEM_ID, size_t, KeyHash> stat_index_;
  std::unordered_set<uint32_t> filter_statics_id_;
};
