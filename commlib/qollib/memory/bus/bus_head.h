// QOL_BUS_PIPE_HEAD: the beginning of a bus file. The rooms of the pipes follow without gaps. A
// room is the block of a shm_dequechunk.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

struct QOL_BUS_PIPE_HEAD {
  static constexpr size_t kMostPipes = 512;

  // Returns the head of a file whose pipes have these capacities, rounded up to multiples of 8,
  // since each room must be aligned. Returns nothing if there are no pipes or more than kMostPipes,
  // or if a pipe is larger than any disk.
  static std::optional<QOL_BUS_PIPE_HEAD> of(std::span<const size_t> capacities);

  // Returns whether this can be the head of a file of `file_length` bytes.
  bool is_sound(uint64_t file_length) const;

  // Returns whether `old`, the head of an existing file, is the same as this one. Logs the
  // difference.
  bool matches(const QOL_BUS_PIPE_HEAD& old, const char* file_name) const;

  uint64_t offset_of_pipe(size_t pipe) const;
  uint64_t file_size() const { return offset_of_pipe(number_of_pipes); }

  uint64_t size_t_len = 8;  // the size of each number here, in bytes
  uint64_t number_of_pipes = 0;
  uint64_t size_of_pipe[kMostPipes] = {};  // the capacities
  uint64_t size_of_room[kMostPipes] = {};  // the same, with what each shm_dequechunk needs besides
};
static_assert(sizeof(QOL_BUS_PIPE_HEAD) == 8208);
