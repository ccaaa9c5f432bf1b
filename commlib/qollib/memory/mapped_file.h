// QOL_Mmap_File maps a file into memory. What is written there outlives the process, and other
// processes can map the same file. QOL_Named_Shm does so with a file in the folder C:\Temp\, and
// only needs the file's name.
//
//   QOL_Named_Shm shm;
//   if (shm.open("counts", 4096, {.keep_data = true}) == 0) use(shm.addr());
//
// The file stays when the object is destroyed. Nothing here locks the memory: those who share it
// must agree on who writes when.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/file/mapping.h"

struct MappingOptions {
  // If false, the old content is dropped, and the file is full of zeros. A process that still has
  // the file mapped can crash then.
  bool keep_data = false;

  bool read_only = false;  // the file must exist, and stays as it is
  bool shared = true;      // if false, nobody else sees what this object writes, not even the file
  void* fixed_address = nullptr;
  uint64_t offset = 0;  // where the mapping begins in the file: a multiple of the page size
};

class QOL_Mmap_File : public QOL_NON_Copyable {
 public:
  QOL_Mmap_File() = default;
  ~QOL_Mmap_File() { close(); }

  // An empty file gets the size that is needed, and a larger one stays as long as it is. Returns 0,
  // or -1, for example if an old file is too short or if the disk has no room. The second function
  // ignores `fixed_address` unless `map_flags` has MAP_FIXED.
  int open(std::string_view name, size_t size, const MappingOptions& options);
  int open(std::string_view name, size_t size, int open_flags, mode_t mode, void* fixed_address,
           int protection, int map_flags, uint64_t offset);

  // Maps the file behind `handle`, to read and write, even if its path leads to another file by
  // now. The caller closes the handle. `name` is the path for log lines and for remove().
  int attach(int handle, std::string_view name, size_t size);

  void* addr() const { return address_; }  // null if nothing is mapped
  size_t size() const { return size_; }
  int get_handle() const { return handle_; }  // -1 after attach()

  // Each returns 0 or -1. flush() and close() fail if nothing is mapped. remove() deletes the file.
  int flush();
  int close();
  int remove();

 protected:
  explicit QOL_Mmap_File(bool named) : named_(named) {}  // named: for QOL_Named_Shm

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
