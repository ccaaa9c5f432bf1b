#include "commlib/comm/server/statistics/stat_file.h"

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/directory.h"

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
  uint64_t old_size = 0;
  if (!options.read_only && !(become_the_writer(name) && make_room(size, &old_size))) return -1;
  if (memory_.open(name, size, {.keep_data = true, .read_only = options.read_only}) != 0) return -1;
  if (options.read_only) return open_areas(options, /*restore=*/true);
  // The start time is written last. If there is none, the file is new, or the process that made it
  // was killed before it had finished.
  return open_areas(options, options.restore && old_size == size && head().start_time_ != 0);
}

bool StatFile::become_the_writer(const std::string& name) {
  const std::string path = QOL_OS::shm_path(name);
  QOL_OS::mkdir_path(QOL_OS::kShmFolder);
  if (const int result = writer_lock_.open(path, O_RDWR | O_CREAT, 0600)) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] try open %s fail. ret=%d", path.c_str(), result);
    return false;
  }
  if (QOL_OS::try_lock(writer_lock_.get_handle())) return true;
  QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] try lock %s fail. ret=%d", name.c_str(), 0);
  return false;
}

// Makes an old file longer if the server had no descriptions before. The old file's start time goes
// first, so that the file counts as new until it has all areas.
bool StatFile::make_room(size_t size, uint64_t* old_size) {
  const int file = writer_lock_.get_handle();
  if (QOL_OS::filesize(file, old_size) != 0) return false;
  if (*old_size == 0 || *old_size >= size) return true;
  constexpr QOL_STATUS_HEAD kNew{};
  return QOL_OS::write(file, &kNew, sizeof(kNew)) == sizeof(kNew) &&
         QOL_OS::ftruncate(file, size) == 0;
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
