// QOL_Mmap_File and QOL_Named_Shm: a file as memory, which outlives the process and which other
// processes can map too. The first takes a path, the second a name in C:\Temp\.
//
//   QOL_Named_Shm shm;
//   if (shm.open("counts", 4096, {.keep_data = true}) == 0) use(shm.addr());
//
// The file stays when the object goes. Those who share the memory bring their own rules for it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/file/mapping.h"

struct MappingOptions {
  bool keep_data = false;  // otherwise the file begins as zeros
  bool read_only = false;  // neither makes the file nor changes it
  bool shared = true;      // otherwise what is written stays in this process
  void* fixed_address = nullptr;
  uint64_t offset = 0;  // in the file; whole pages
};

class QOL_Mmap_File : public QOL_NON_Copyable {
 public:
  QOL_Mmap_File() = default;
  ~QOL_Mmap_File() { close(); }

  // An empty file gets the size that is needed, and a larger one keeps its rest. 0, or -1 and a
  // log line: also for a file that is too small, and for a disk that is.
  int open(std::string_view name, size_t size, const MappingOptions& options);
  int open(std::string_view name, size_t size, int open_flags, mode_t mode, void* fixed_address,
           int protection, int map_flags, uint64_t offset);

  // The same, to read and write, for a file that is open already, whatever has become of its name
  // since. The handle stays the caller's.
  int attach(int handle, std::string_view name, size_t size);

  void* addr() const { return address_; }  // null while closed
  size_t size() const { return size_; }
  int get_handle() const { return handle_; }

  // 0 or -1. Without a mapping, flush() and close() fail.
  int flush();
  int close();
  int remove();

 protected:
  explicit QOL_Mmap_File(bool named) : named_(named) {}

 private:
  bool open_file(int open_flags, mode_t mode);
  bool make_room(int file, uint64_t needed, bool may_write);
  bool map(int file, size_t size, void* fixed_address, int protection, int flags, uint64_t offset);

  const bool named_ = false;
  std::string name_;
  void* address_ = nullptr;
  int handle_ = -1;
  size_t size_ = 0;
};

class QOL_Named_Shm : public QOL_Mmap_File {
 public:
  QOL_Named_Shm() : QOL_Mmap_File(/*named=*/true) {}
};
