// QOL_Bus_MMAPPipe: pipes that carry frames between processes, in one mapped file. Hardly any frame
// takes a system call, and the frames outlive both processes.
//
//   QOL_BusPipe_TwoWay bus;
//   bus.initialize("bus.mmap", 1 << 20, 1 << 20, 65536, BusStart::kKeepFrames);
//   bus.push_back_bus(QOL_BusPipe_TwoWay::kSendPipe, frame);
//   while (bus.pop_front_bus(QOL_BusPipe_TwoWay::kReceivePipe, buffer) == 0) handle(buffer);
//
// The frames are those of shm_dequechunk.h. For each pipe, one process pushes frames and one pops
// them, and in each process only one thread uses the object. Functions with an int result return 0,
// or -1 if they fail.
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

  bool single_thread = false;  // only the thread that maps the file may push and pop

  // After this many calls or this much time, whichever comes first, the bus checks whether another
  // file has taken its file's place. If either is 0, it never checks.
  uint32_t max_bus_check_pkg_num = 0;
  std::chrono::seconds max_bus_check_time_gap{0};
};

class QOL_Bus_MMAPPipe : public QOL_NON_Copyable {
 public:
  static QOL_Bus_MMAPPipe& instance();
  static void instance(std::unique_ptr<QOL_Bus_MMAPPipe> bus);
  static void delete_instance() { instance(nullptr); }

  virtual ~QOL_Bus_MMAPPipe() = default;

  // Opens or makes the file `name`, with one pipe for each of the `capacities`, which are in bytes.
  // At most 512 pipes are possible. With kKeepFrames, this fails if the file that is there has
  // other capacities or another `max_node_len`, the length of the longest frame.
  int initialize(std::string_view name, std::span<const size_t> capacities, size_t max_node_len,
                 BusStart start, const BusOptions& options = {});

  // Opens an existing file, however many pipes it has and whatever their capacities are.
  int initialize(std::string_view name, size_t max_node_len, const BusOptions& options = {});

  // Also writes the frames to the disk. Other processes see them without that, too.
  void close();

  // Both call check_same_bus_file() first. `buffer` must have room for `max_node_len` bytes.
  int push_back_bus(size_t pipe, const void* frame);
  int pop_front_bus(size_t pipe, void* buffer);

  // If a check is due (see BusOptions) and the path no longer leads to this bus's file, takes over
  // the file that is there now, or makes one. Returns -1 as long as the bus has no file: the next
  // check tries again.
  int check_same_bus_file();

  // Returns null if there is no such pipe. The pointer is good until the next call of a function
  // above.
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
  std::unique_ptr<QOL_BUS_PIPE_HEAD> layout_;  // for a new file; null if it isn't known
  bool takes_any_layout_ = false;
  std::vector<Streak> streaks_;  // one for each pipe
  uint32_t calls_since_look_ = 0;
  int64_t last_look_second_ = 0;
};

// The bus of a server: one pipe for the frames that the server receives, and one for those that it
// sends. The process at the other end pops from kSendPipe, and pushes into kReceivePipe.
class QOL_BusPipe_TwoWay : public QOL_Bus_MMAPPipe {
 public:
  static constexpr size_t kReceivePipe = 0;
  static constexpr size_t kSendPipe = 1;

  static QOL_BusPipe_TwoWay& instance();
  static void instance(std::unique_ptr<QOL_BusPipe_TwoWay> bus);
  static void delete_instance() { instance(nullptr); }

  // `owner_value` has no meaning here: it is only kept for owner_value().
  int initialize(std::string_view name, size_t receive_capacity, size_t send_capacity,
                 size_t max_node_len, BusStart start, uint32_t owner_value = 0,
                 const BusOptions& options = {});

  uint32_t owner_value() const { return owner_value_; }

 private:
  uint32_t owner_value_ = 0;
};
