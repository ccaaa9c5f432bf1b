#include "commlib/comm/server/statistics/stat_file.h"

#include "commlib/qollib/log.h"

using QOL_LIB::shm_vector;

void StatTable::push_back(const QOL_STATUS_ITEM& item) {
  for (Descriptions* texts : {&classify, &metric}) {
    if (!*texts) continue;
    // A process that was killed between the two pushes has left a description without an item.
    (*texts)->resize(items->size());
    (*texts)->push_back({});
  }
  items->push_back(item);
}

void StatTable::assign(const StatTable& other) {
  if (classify) classify->assign(other.classify->elements());
  if (metric) metric->assign(other.metric->elements());
  items->assign(other.items->elements());
}

// The items move within the file, towards its beginning. So if the process is killed meanwhile,
// each item that was to stay is still there.
void StatTable::keep_if(const std::function<bool(const QOL_STATUS_ITEM&, size_t)>& stays) {
  const size_t count = items->size();
  size_t kept = 0;
  for (size_t position = 0; position < count; ++position) {
    if (!stays((*items)[position], kept)) continue;
    (*items)[kept] = (*items)[position];
    if (classify) (*classify)[kept] = (*classify)[position];
    if (metric) (*metric)[kept] = (*metric)[position];
    ++kept;
  }
  items->resize(kept);
  if (classify) classify->resize(kept);
  if (metric) metric->resize(kept);
}

size_t StatFile::size_of(bool with_classify, bool with_metric) {
  const size_t description_areas = with_metric ? 4 : with_classify ? 2 : 0;
  return sizeof(QOL_STATUS_HEAD) + 2 * shm_vector<QOL_STATUS_ITEM>::alloc_size(kCapacity) +
         description_areas * shm_vector<QOL_STATUS_DESC>::alloc_size(kCapacity);
}

int StatFile::open(const std::string& name, const StatFileOptions& options) {
  const size_t size = size_of(options.with_classify, options.with_metric);
  if (memory_.open(name, size, {.keep_data = true, .read_only = options.read_only}) != 0) return -1;
  if (options.read_only) return open_areas(options, /*restore=*/true);

  if (!become_the_writer(name)) return -1;
  // The start time is written last. If there is none, the file is new, or the process that made it
  // was killed before it had finished.
  uint64_t length = 0;
  QOL_OS::filesize(memory_.get_handle(), &length);
  return open_areas(options, options.restore && length == size && head().start_time_ != 0);
}

bool StatFile::become_the_writer(const std::string& name) {
  const std::string path = QOL_OS::shm_path(name);
  if (const int result = writer_lock_.open(path, O_RDWR, 0)) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] try open %s fail. ret=%d", path.c_str(), result);
    return false;
  }
  if (QOL_OS::try_lock(writer_lock_.get_handle())) return true;
  QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] try lock %s fail. ret=%d", name.c_str(), 0);
  return false;
}

int StatFile::open_areas(const StatFileOptions& options, bool restore) {
  char* next = static_cast<char*>(memory_.addr()) + sizeof(QOL_STATUS_HEAD);
  int result = 0;
  const auto open_area = [&]<class Vector>(std::optional<Vector>& area, const char* name,
                                           int code) {
    area = Vector::initialize(kCapacity, next, restore);
    next += Vector::alloc_size(kCapacity);
    if (area || result != 0) return;
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][%s] %s init fail, ret %d", "QOL_Server_Status::initialize",
            name, code);
    result = code;
  };
  open_area(live.items, "stat", -2);
  open_area(snapshot.items, "copy", -3);
  if (options.with_classify || options.with_metric) {
    open_area(live.classify, "classify sandy", -4);
    open_area(snapshot.classify, "classify mandy", -5);
  }
  if (options.with_metric) {
    open_area(live.metric, "metric sandy", -4);
    open_area(snapshot.metric, "metric mandy", -5);
  }
  return result;
}
