// QOL_Bus_MMAPPipe: pipes of frames between processes, in one mapped file. No frame costs a system
// call, and the frames outlive both processes.
//
//   QOL_BusPipe_TwoWay bus;
//   bus.initialize("bus.mmap", 1 << 20, 1 << 20, 65536, BusStart::kKeepFrames);
//   bus.push_back_bus(QOL_BusPipe_TwoWay::kSendPipe, frame);
//   while (bus.pop_front_bus(QOL_BusPipe_TwoWay::kReceivePipe, buffer) == 0) handle(buffer);
//
// A frame is what shm_dequechunk takes. Each pipe has one process that pushes and one that pops,
// and in each process one thread uses the object. Results are 0, or -1 and mostly a log line.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "commlib/qollib/memory/bus/bus_file.h"
#include "commlib/qollib/non_copyable.h"

enum class BusStart { kAnew, kKeepFrames };

struct BusOptions {
  enum Kind : uint32_t { kMappedFile = 1, kNamedMemory = 2 };  // a path, or a name in C:\Temp\.
  Kind sharemem_type = kMappedFile;

  bool single_thread = false;  // other threads than the one that maps the file are refused

  // The bus looks whether its file has been replaced after this many calls, or this much time,
  // whichever comes first; never when either is 0.
  uint32_t max_bus_check_pkg_num = 0;
  std::chrono::seconds max_bus_check_time_gap{0};
};

class QOL_Bus_MMAPPipe : public QOL_NON_Copyable {
 public:
  static QOL_Bus_MMAPPipe& instance();
  static void instance(std::unique_ptr<QOL_Bus_MMAPPipe> bus);
  static void delete_instance() { instance(nullptr); }

  virtual ~QOL_Bus_MMAPPipe() = default;

  // Up to 512 pipes, which hold so many bytes each. Frames can only be kept in a file that has
  // these capacities and this `max_node_len`.
  int initialize(std::string_view name, std::span<const size_t> capacities, size_t max_node_len,
                 BusStart start, const BusOptions& options = {});

  // Attaches to a file that is there, with whatever pipes it has.
  int initialize(std::string_view name, size_t max_node_len, const BusOptions& options = {});

  // Also writes the frames to the disk. Other processes don't need that to see them.
  void close();

  // Both check the file first. A buffer holds `max_node_len` bytes.
  int push_back_bus(size_t pipe, const void* frame);
  int pop_front_bus(size_t pipe, void* buffer);

  // Where a look is due and the file is gone or another, takes over what is there now, or makes
  // it. -1 while that fails: the next look tries again.
  int check_same_bus_file();

  // Null when there is no such pipe. Good until the next check.
  QOL_LIB::shm_dequechunk* pipe(size_t index) const { return file_ ? file_->pipe(index) : nullptr; }

 private:
  // How the last pushes into a pipe went.
  struct Streak {
    uint32_t failures = 0;
    uint32_t successes = 0;
  };

  bool configure(std::string_view name, size_t max_node_len, const BusOptions& options);
  int adopt(std::unique_ptr<BusFile> file);
  bool look_is_due();
  bool file_is_replaced() const;
  void map_again();

  BusOptions options_;
  BusFile::Settings settings_;
  std::unique_ptr<BusFile> file_;
  std::unique_ptr<QOL_BUS_PIPE_HEAD> layout_;  // of the last file; null while not initialised
  bool takes_any_layout_ = false;
  std::vector<Streak> streaks_;  // by pipe
  uint32_t calls_since_look_ = 0;
  int64_t last_look_second_ = 0;
};

// The bus of a server: one pipe for what it receives, one for what it sends.
class QOL_BusPipe_TwoWay : public QOL_Bus_MMAPPipe {
 public:
  static constexpr size_t kReceivePipe = 0;
  static constexpr size_t kSendPipe = 1;

  static QOL_BusPipe_TwoWay& instance();
  static void instance(std::unique_ptr<QOL_BusPipe_TwoWay> bus);
  static void delete_instance() { instance(nullptr); }

  // `owner_value` is only kept.
  int initialize(std::string_view name, size_t receive_capacity, size_t send_capacity,
                 size_t max_node_len, BusStart start, uint32_t owner_value = 0,
                 const BusOptions& options = {});

  uint32_t owner_value() const { return owner_value_; }

 private:
  uint32_t owner_value_ = 0;
};
