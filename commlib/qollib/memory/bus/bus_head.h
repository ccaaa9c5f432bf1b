// QOL_BUS_PIPE_HEAD: how a bus file begins. The rooms of its pipes follow, back to back, each the
// block of a shm_dequechunk.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

struct QOL_BUS_PIPE_HEAD {
  static constexpr size_t kMostPipes = 512;

  // Capacities are rounded up to 8, since each room must be aligned. Nothing for no pipes, too
  // many, or more bytes than a file has.
  static std::optional<QOL_BUS_PIPE_HEAD> of(std::span<const size_t> capacities);

  // Whether this can be the head of a file of that length.
  bool is_sound(uint64_t file_length) const;

  // Whether the head of an old file is the same as this one. Logs the difference.
  bool matches(const QOL_BUS_PIPE_HEAD& old, const char* file_name) const;

  uint64_t offset_of_pipe(size_t pipe) const;
  uint64_t file_size() const { return offset_of_pipe(number_of_pipes); }

  uint64_t size_t_len = 8;
  uint64_t number_of_pipes = 0;
  uint64_t size_of_pipe[kMostPipes] = {};
  uint64_t size_of_room[kMostPipes] = {};
};
static_assert(sizeof(QOL_BUS_PIPE_HEAD) == 8208);
