// The threads of a server count under one lock, and a lock on the file keeps a second server out.
// If a server is killed, no item is lost: a new item is written before the number of items grows,
// and an item that moves is copied before its old place is used again. At worst the next server
// finds an item twice, and drops the second one when it makes the index. stat_file.h tells what the
// log lines call "sandy" and "mandy".
#include "commlib/comm/server/statistics/server_status.h"

#include <new>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/locks/lock_guard.h"
#include "commlib/qollib/thread/process_wide.h"

namespace {

using Item = QOL_STATUS_ITEM;
using Key = QOL_STATUS_ITEM_ID;
using QOL_LIB::kLogInfo;

constexpr uint64_t kPeriodSeconds = 300;

Key as_stored(Key key) {
  if (key.classify_id_ == 0) key.classify_id_ = QOL_Server_Status::kUnclassified;
  return key;
}

// Does nothing if the file has no such descriptions. A null description leaves the text at that
// position as it was.
void describe(StatTable::Descriptions& texts, size_t position, const char* description) {
  if (texts && description) QOL_LIB::bounded_strcpy((*texts)[position].text_, description);
}

}  // namespace

// The order of the ids matters, so swapping the first two gives another hash. The products may
// overflow, which is well defined for unsigned numbers.
size_t QOL_Server_Status::KeyHash::operator()(const Key& key) const {
  constexpr uint64_t kSpread = 0x9E3779B97F4A7C15;  // spreads ids that are small and close together
  return (key.statics_id_ * kSpread + key.app_id_) * kSpread + key.classify_id_;
}

QOL_Server_Status& QOL_Server_Status::instance() {
  return QOL_LIB::ProcessWide<QOL_Server_Status>::get();
}

void QOL_Server_Status::set_instance(std::unique_ptr<QOL_Server_Status> status) {
  QOL_LIB::ProcessWide<QOL_Server_Status>::replace(std::move(status));
}

// The caller holds the lock. If open() fails, file_ stays null, and the reading functions then
// return 0 or nothing.
int QOL_Server_Status::initialize(const std::string& name, const StatFileOptions& options) {
  file_.reset();  // with its lock
  auto file = std::make_unique<StatFile>();
  if (const int result = file->open(name, options)) return result;
  file_ = std::move(file);
  read_only_ = options.read_only;
  return 0;
}

// This leaves initialized_ false. That is why the counting functions return -1 after it,
// get_counter() searches the items without the index, and a later init_status() still opens its
// own file.
int QOL_Server_Status::attach_status(const std::string& name, bool with_classify, bool read_only,
                                     bool with_metric) {
  const QOL_Lock_Guard guard(lock());
  if (initialized_) return 0;
  return initialize(name, {.with_classify = with_classify,
                           .read_only = read_only,
                           .with_metric = with_metric,
                           .restore = true});
}

int QOL_Server_Status::init_status(const std::string& name, const StatFileOptions& options,
                                   uint64_t hook1, uint64_t hook2) {
  const QOL_Lock_Guard guard(lock());
  if (initialized_) return 0;
  if (const int result = initialize(name, options)) return result;
  // The hook runs before the index is made and while initialized_ is still false. If it sets a
  // filter, set_filter_statics_id() only stores the ids, and rebuild_stat_index() then drops the
  // restored items that have them.
  initialize_hook(hook1, hook2);
  if (!read_only_) {
    // Reserves more than a full file needs, so that the index doesn't have to rehash while threads
    // count.
    stat_index_.reserve(StatFile::kCapacity * 3 / 2);
    last_period_time_ = QOL_OS::wall_seconds();
    if (options.restore) rebuild_stat_index();
    file_->head().start_time_ = file_->head().copy_time_ = static_cast<uint32_t>(last_period_time_);
  }
  initialized_ = true;
  // The guard above has already chosen its mutex and releases that one. The new value decides only
  // for later calls of lock().
  multi_thread_ = options.multi_thread;
  return 0;
}

// Logs each restored item as "orig", and the first one of each key also as "valid". For the keys
// A, B, A, the third item gets only "orig" and is removed. A filtered item can be logged as
// "valid" too, as the filter is asked after the log.
void QOL_Server_Status::rebuild_stat_index() {
  constexpr char kName[] = "QOL_Server_Status::rebuild_stat_index";
  size_t position = 0;
  keep_live_items([&](const Item& item) {
    const auto log = [&](const char* state) {
      QOL_LOG(kLogInfo, "[TAG:][%s]: %zu %s metric_id=%u,game_id=%u,classify_id=%u", kName,
              position, state, item.item_id_.statics_id_, item.item_id_.app_id_,
              item.item_id_.classify_id_);
    };
    log("orig");
    if (!stat_index_.contains(item.item_id_)) log("valid");
    ++position;
    return !filter_statics_id_.contains(item.item_id_.statics_id_);
  });
  // Empties the snapshot, so that it holds no items of the last run until the next copy.
  file_->snapshot.keep_if([](const Item&, size_t) { return false; });
  QOL_LOG(kLogInfo, "[TAG:][%s] status_stat_sandy_ use node: %zu", kName, stat_index_.size());
}

// Removes the live items for which `stays` returns false, and makes the index anew. If a key is
// there twice, only its first item stays.
void QOL_Server_Status::keep_live_items(const std::function<bool(const Item&)>& stays) {
  // The index must be empty first. try_emplace() tells duplicates by it, so an old entry would
  // make a live item look like a second one and remove it.
  stat_index_.clear();
  file_->live.keep_if([&](const Item& item, size_t position) {
    // `stays` is asked first, so a removed item never enters the index. The position must be the
    // item's new place: if items 0 and 2 of three stay, the index needs 0 and 1.
    return stays(item) && stat_index_.try_emplace(item.item_id_, position).second;
  });
}

// A filtered id is refused without a log line. A full file is logged.
bool QOL_Server_Status::has_room_for(Key key) const {
  if (filter_statics_id_.contains(key.statics_id_)) return false;
  if (!file_->live.items->full()) return true;
  QOL_LOG_LIMITED(QOL_LIB::kLogError,
                  "[TAG:]Statics array is full,please extend in start. ary size is [%zu], "
                  "static_id=%u appid=%u classify_id=%u",
                  StatFile::kCapacity, key.statics_id_, key.app_id_, key.classify_id_);
  return false;
}

std::optional<size_t> QOL_Server_Status::find_or_add_index(Key key, uint32_t new_type) {
  // No filtered id is in the index, so a known key needs no other look-up.
  if (const auto found = stat_index_.find(key); found != stat_index_.end()) return found->second;
  if (!has_room_for(key)) return std::nullopt;
  const size_t position = file_->live.items->size();
  try {
    // The index comes first because it may run out of memory. The file is then still unchanged,
    // and the caller returns -1. In the other order, the file would hold an item that the index
    // doesn't know, and the next count would add it again.
    stat_index_.emplace(key, position);
  } catch (const std::bad_alloc&) {
    return std::nullopt;
  }
  file_->live.push_back({key, new_type, 0});
  return position;
}

// The common path of the functions that count: it finds or adds the item under the lock, then
// `change` edits it in place in the file. A new item starts at 0. The key is used as given, so
// callers apply as_stored() first where they want it.
template <class Change>
int QOL_Server_Status::update(Key key, const char* description, Change change) {
  const QOL_Lock_Guard guard(lock());
  if (const int result = refusal()) return result;
  const auto position = find_or_add_index(key, Item::kCounter);
  if (!position) return -1;
  describe(file_->live.classify, *position, description);
  change((*file_->live.items)[*position]);
  return 0;
}

// The type is set on every call, so counting on a gauge turns it into a counter that keeps its
// number. A gauge of 7 plus 3 becomes a counter of 10, and goes when the next period begins.
int QOL_Server_Status::add_to_counter(Key key, uint64_t number, const char* description) {
  return update(as_stored(key), description, [&](Item& item) {
    item.item_type_ = Item::kCounter;
    item.counter_ += number;
  });
}

int QOL_Server_Status::set_counter(Key key, uint64_t value, const char* description) {
  return set_counter_ex(as_stored(key), value, description, Item::kGauge);
}

int QOL_Server_Status::set_counter_ex(Key key, uint64_t value, const char* description,
                                      uint32_t type) {
  return update(key, description, [&](Item& item) {
    item.item_type_ = type;
    item.counter_ = value;
  });
}

int QOL_Server_Status::set_classify_desc(Key key, const char* description) {
  const QOL_Lock_Guard guard(lock());  // update() locks again, which this mutex allows
  if (const int result = refusal()) return result;
  // Checked before update(), which would otherwise add the item although there is no place for its
  // text.
  if (!file_->live.classify) return -3;
  return update(as_stored(key), description, [](Item& item) { item.item_type_ = Item::kDeclared; });
}

int QOL_Server_Status::set_metric_desc(Key key, const char* description) {
  const QOL_Lock_Guard guard(lock());
  if (const int result = refusal()) return result;
  if (!file_->live.metric) return -3;
  key = as_stored(key);
  const auto position = has_room_for(key) ? find_or_add_index(key, Item::kDeclared) : std::nullopt;
  if (!position) return -1;
  // update() can't do this, as it writes to the classify descriptions.
  describe(file_->live.metric, *position, description);
  return 0;
}

int QOL_Server_Status::set_head_value(uint32_t value) {
  const QOL_Lock_Guard guard(lock());
  if (refusal() == 0) file_->head().head_value_ = value;
  return refusal();
}

void QOL_Server_Status::set_filter_statics_id(std::span<const uint32_t> ids) {
  const QOL_Lock_Guard guard(lock());
  // Stored even if the call is refused below, so a filter that is set before init_status() still
  // works. The new list replaces the old one, but items that were removed earlier don't come back.
  filter_statics_id_ = {ids.begin(), ids.end()};
  if (refusal() != 0) return;
  keep_live_items(
      [&](const Item& item) { return !filter_statics_id_.contains(item.item_id_.statics_id_); });
}

void QOL_Server_Status::periodic_copy_counter(uint64_t now) {
  const QOL_Lock_Guard guard(lock());
  if (refusal() != 0) return;
  // Copied before anything is removed, so the snapshot keeps the last numbers of the period that
  // ends.
  copy_stat_counter();
  // Periods are fixed steps of the clock and not 300 seconds since the last call. From 899 to 900
  // a new period begins (2 becomes 3), while 600 and 899 lie in the same one. A clock that is set
  // back into another period also starts anew.
  if (now / kPeriodSeconds == last_period_time_ / kPeriodSeconds) return;
  keep_live_items([](const Item& item) { return item.item_type_ > Item::kCounter; });
  last_period_time_ = now;
}

// The caller holds the lock and has checked refusal(). The time comes from the wall clock, not
// from the `now` of periodic_copy_counter().
void QOL_Server_Status::copy_stat_counter() {
  file_->snapshot.assign(file_->live);
  file_->head().copy_time_ = static_cast<uint32_t>(QOL_OS::wall_seconds());
  QOL_LOG(kLogInfo, "[TAG:][%s] status_copy_mandy_ use node: %zu",
          "QOL_Server_Status::copy_stat_counter", file_->snapshot.items->size());
}
