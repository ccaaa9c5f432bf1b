// A process that starts with kAnew removes the file and makes a new one, while other processes
// still have the old file mapped. The frames in the old file are lost, also those that the other
// processes still push there. Their next check finds the new file. A process that finds no file
// makes one, so it doesn't matter which process checks first.
#include "commlib/qollib/memory/bus/bus_mmap_pipe.h"

#include <cinttypes>
#include <cstring>
#include <filesystem>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/thread/process_wide.h"

namespace {

using QOL_LIB::kLogError;
using QOL_LIB::ProcessWide;

// When pushes into a pipe begin to fail, each failure before the tenth is logged. Ten successes in
// a row then end the streak.
constexpr uint32_t kLongStreak = 10;

}  // namespace

QOL_Bus_MMAPPipe& QOL_Bus_MMAPPipe::instance() { return ProcessWide<QOL_Bus_MMAPPipe>::get(); }

void QOL_Bus_MMAPPipe::instance(std::unique_ptr<QOL_Bus_MMAPPipe> bus) {
  ProcessWide<QOL_Bus_MMAPPipe>::replace(std::move(bus));
}

int QOL_Bus_MMAPPipe::initialize(std::string_view name, std::span<const size_t> capacities,
                                 size_t max_node_len, BusStart start, const BusOptions& options) {
  const auto layout = QOL_BUS_PIPE_HEAD::of(capacities);
  if (!layout || !configure(name, max_node_len, options)) return -1;
  // The file is removed, not emptied: a process that has it mapped would crash if it became
  // shorter.
  if (start == BusStart::kAnew && QOL_OS::remove(settings_.path) != 0 && errno != ENOENT) return -1;
  layout_ = std::make_unique<QOL_BUS_PIPE_HEAD>(*layout);
  return adopt(BusFile::open(settings_, *layout_));
}

int QOL_Bus_MMAPPipe::initialize(std::string_view name, size_t max_node_len,
                                 const BusOptions& options) {
  if (!configure(name, max_node_len, options)) return -1;
  takes_any_layout_ = true;
  return adopt(BusFile::attach(settings_));
}

bool QOL_Bus_MMAPPipe::configure(std::string_view name, size_t max_node_len,
                                 const BusOptions& options) {
  close();
  std::string path(name);
  if (options.sharemem_type == BusOptions::kNamedMemory) {
    QOL_OS::mkdir_path(QOL_OS::kShmFolder);
    path = QOL_OS::shm_path(name);
  } else if (options.sharemem_type != BusOptions::kMappedFile) {
    QOL_LOG(kLogError, "[TAG:][qollib], unsupport type=%u", options.sharemem_type);
    return false;
  }
  std::error_code no_path;  // then the path is empty, and opening it fails
  settings_ = {std::filesystem::absolute(QOL_OS::native_path(path), no_path), max_node_len,
               options.single_thread};
  options_ = options;
  QOL_LOG(QOL_LIB::kLogInfo,
          "[TAG:][%s], bus_check_condition_: max_bus_check_pkg_num_=%u, "
          "max_bus_check_time_gap_=%" PRId64,
          "QOL_Bus_MMAPPipe::initialize", options.max_bus_check_pkg_num,
          options.max_bus_check_time_gap.count());
  return true;
}

int QOL_Bus_MMAPPipe::adopt(std::unique_ptr<BusFile> file) {
  calls_since_look_ = 0;
  last_look_second_ = QOL_OS::wall_seconds();
  if (!file) return -1;
  streaks_.resize(file->head().number_of_pipes);
  layout_ = std::make_unique<QOL_BUS_PIPE_HEAD>(file->head());
  file_ = std::move(file);
  QOL_LOG(QOL_LIB::kLogInfo,
          "[TAG:][%s], stat file info, file name=%s, file ino=%" PRIu64 ", sharemem_type_=%u",
          "QOL_Bus_MMAPPipe::set_bus_file_ino", settings_.path.c_str(), file_->inode(),
          options_.sharemem_type);
  return 0;
}

void QOL_Bus_MMAPPipe::close() {
  if (file_) file_->flush();
  file_.reset();
  layout_.reset();
  takes_any_layout_ = false;
}

int QOL_Bus_MMAPPipe::check_same_bus_file() {
  const bool is_in_use = layout_ || takes_any_layout_;
  if (is_in_use && look_is_due() && (!file_ || file_is_replaced())) map_again();
  return file_ ? 0 : -1;
}

bool QOL_Bus_MMAPPipe::look_is_due() {
  const int64_t gap = options_.max_bus_check_time_gap.count();
  if (options_.max_bus_check_pkg_num == 0 || gap == 0) return false;
  // Each frame comes by here, so this reads the cheapest clock. It is the wall clock: when somebody
  // sets it, one check comes too early or too late, which does no harm.
  const int64_t now = QOL_OS::wall_seconds();
  if (calls_since_look_++ < options_.max_bus_check_pkg_num &&
      std::abs(now - last_look_second_) < gap) {
    return false;
  }
  calls_since_look_ = 0;
  last_look_second_ = now;
  return true;
}

bool QOL_Bus_MMAPPipe::file_is_replaced() const {
  constexpr char kName[] = "QOL_Bus_MMAPPipe::do_check_same_bus_file";
  struct stat status;
  if (QOL_OS::stat(settings_.path, &status) != 0) {
    QOL_LOG(kLogError, "[TAG:][%s], file not exist, file name=%s", kName, settings_.path.c_str());
    return true;
  }
  if (status.st_ino == file_->inode()) return false;
  QOL_LOG(kLogError,
          "[TAG:][%s], file not same, file name = %s, old ino : %" PRIu64 ", new ino : %" PRIu64,
          kName, settings_.path.c_str(), file_->inode(), uint64_t{status.st_ino});
  return true;
}

void QOL_Bus_MMAPPipe::map_again() {
  file_.reset();
  if (options_.sharemem_type == BusOptions::kNamedMemory) QOL_OS::mkdir_path(QOL_OS::kShmFolder);
  auto file = takes_any_layout_ ? BusFile::attach(settings_) : nullptr;
  if (!file && layout_) file = BusFile::open(settings_, *layout_);
  if (adopt(std::move(file)) != 0) {
    QOL_LOG(kLogError, "[TAG:][%s], mmap initialize again fail, ret=%d",
            "QOL_Bus_MMAPPipe::check_same_bus_file", -1);
  }
}

int QOL_Bus_MMAPPipe::push_back_bus(size_t index, const void* frame) {
  if (check_same_bus_file() != 0 || !pipe(index)) return -1;
  Streak& streak = streaks_[index];
  if (pipe(index)->push_back_frame(frame)) {
    if (streak.failures > 0 && ++streak.successes == kLongStreak) {
      QOL_LOG(QOL_LIB::kLogAlert,
              "[TAG:][qollib] %zu Pipe is full or data small end. Max continue_push_fail_num=%u",
              index, streak.failures);
      streak = Streak();
    }
    return 0;
  }
  streak.successes = 0;
  if (++streak.failures < kLongStreak) {
    uint32_t length;
    memcpy(&length, frame, sizeof(length));
    QOL_LOG(QOL_LIB::kLogAlert,
            "[TAG:][qollib] %zu Pipe is full or data small? Some data can't put to pipe. Please "
            "increase and check. nodesize=%u, freesize=%" PRIu64 ", continue_push_fail_num=%u",
            index, length, pipe(index)->free_bytes(), streak.failures);
  }
  return -1;
}

int QOL_Bus_MMAPPipe::pop_front_bus(size_t index, void* buffer) {
  return check_same_bus_file() == 0 && pipe(index) && pipe(index)->pop_front(buffer) ? 0 : -1;
}

QOL_BusPipe_TwoWay& QOL_BusPipe_TwoWay::instance() {
  return ProcessWide<QOL_BusPipe_TwoWay>::get();
}

void QOL_BusPipe_TwoWay::instance(std::unique_ptr<QOL_BusPipe_TwoWay> bus) {
  ProcessWide<QOL_BusPipe_TwoWay>::replace(std::move(bus));
}

int QOL_BusPipe_TwoWay::initialize(std::string_view name, size_t receive_capacity,
                                   size_t send_capacity, size_t max_node_len, BusStart start,
                                   uint32_t owner_value, const BusOptions& options) {
  const size_t capacities[] = {receive_capacity, send_capacity};
  if (QOL_Bus_MMAPPipe::initialize(name, capacities, max_node_len, start, options) != 0) return -1;
  owner_value_ = owner_value;
  return 0;
}
