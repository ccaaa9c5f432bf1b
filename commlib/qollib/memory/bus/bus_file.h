// BusFile: a bus file that is mapped into memory, with its head and its pipes. When another file
// takes its place on the disk, the bus (bus_mmap_pipe.h) makes another BusFile.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "commlib/qollib/memory/bus/bus_head.h"
#include "commlib/qollib/memory/mapped_file.h"
#include "commlib/qollib/memory/shm_dequechunk.h"

class BusFile {
 public:
  struct Settings {
    std::string path;
    size_t max_node_len = 0;
    bool single_thread = false;
  };

  // Takes over the file at the path, with its frames, or makes one if there is none. Returns null,
  // and logs why, if the file is damaged or has another layout.
  static std::unique_ptr<BusFile> open(const Settings& settings, const QOL_BUS_PIPE_HEAD& layout);

  // Takes over the file at the path, whatever its layout is. Returns null if there is none, or if
  // it is damaged or has another `max_node_len`.
  static std::unique_ptr<BusFile> attach(const Settings& settings);

  const QOL_BUS_PIPE_HEAD& head() const { return head_; }
  QOL_LIB::shm_dequechunk* pipe(size_t index) const {
    return index < pipes_.size() ? pipes_[index].get() : nullptr;
  }
  uint64_t inode() const { return inode_; }
  int flush() { return mapping_.flush(); }

 private:
  bool map(int handle, const std::string& path, size_t size, bool keep_data);
  QOL_BUS_PIPE_HEAD& head_in_file() { return *static_cast<QOL_BUS_PIPE_HEAD*>(mapping_.addr()); }
  bool is_blank();
  bool make_pipes(const Settings& settings, bool restore);

  QOL_Mmap_File mapping_;
  QOL_BUS_PIPE_HEAD head_;  // a copy, since other processes could change the head in the file
  std::vector<std::unique_ptr<QOL_LIB::shm_dequechunk>> pipes_;
  uint64_t inode_ = 0;
};
