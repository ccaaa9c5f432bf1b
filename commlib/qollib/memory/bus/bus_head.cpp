#include "commlib/qollib/memory/bus/bus_head.h"

#include <numeric>

#include "commlib/qollib/log.h"
#include "commlib/qollib/memory/shm_dequechunk.h"

namespace {

using QOL_LIB::shm_dequechunk;

// No disk is that large, and 512 such pipes still have fewer than 2^64 bytes together.
constexpr uint64_t kLargestPipe = uint64_t{1} << 48;

}  // namespace

std::optional<QOL_BUS_PIPE_HEAD> QOL_BUS_PIPE_HEAD::of(std::span<const size_t> capacities) {
  if (capacities.empty() || capacities.size() > kMostPipes) return std::nullopt;
  QOL_BUS_PIPE_HEAD head;
  for (const size_t capacity : capacities) {
    if (capacity > kLargestPipe) return std::nullopt;
    const size_t pipe = head.number_of_pipes++;
    head.size_of_pipe[pipe] = (capacity + 7) / 8 * 8;
    head.size_of_room[pipe] = shm_dequechunk::alloc_size(head.size_of_pipe[pipe]);
  }
  return head;
}

bool QOL_BUS_PIPE_HEAD::is_sound(uint64_t file_length) const {
  if (size_t_len != 8 || number_of_pipes == 0 || number_of_pipes > kMostPipes) return false;
  for (size_t pipe = 0; pipe < number_of_pipes; ++pipe) {
    if (size_of_pipe[pipe] > kLargestPipe ||
        size_of_room[pipe] != shm_dequechunk::alloc_size(size_of_pipe[pipe])) {
      return false;
    }
  }
  return file_size() <= file_length;
}

bool QOL_BUS_PIPE_HEAD::matches(const QOL_BUS_PIPE_HEAD& old, const char* file_name) const {
  const auto old_width = static_cast<uint32_t>(old.size_t_len);
  if (old_width != size_t_len || old.number_of_pipes != number_of_pipes) {
    QOL_LOG(QOL_LIB::kLogError,
            "[TAG:][qollib] QOL_Bus_MMAPPipe::initialize pipe fail. mmap name [%s], "
            "QOL_BUS_PIPE_HEAD old size_t_len[%u] numpipe[%zu],new size_t_len[%zu],numpipe[%zu] ",
            file_name, old_width, old.number_of_pipes, size_t_len, number_of_pipes);
    return false;
  }
  for (size_t pipe = 0; pipe < number_of_pipes; ++pipe) {
    if (old.size_of_pipe[pipe] == size_of_pipe[pipe] &&
        old.size_of_room[pipe] == size_of_room[pipe])
      continue;
    QOL_LOG(QOL_LIB::kLogError,
            "[TAG:][qollib] QOL_Bus_MMAPPipe::initialize pipe fail. QOL_BUS_PIPE_HEAD <%zu> old "
            "size_t_len[%zu] numpipe[%zu],new size_t_len[%zu],numpipe[%zu] .",
            pipe, old.size_of_pipe[pipe], old.size_of_room[pipe], size_of_pipe[pipe],
            size_of_room[pipe]);
    return false;
  }
  return true;
}

uint64_t QOL_BUS_PIPE_HEAD::offset_of_pipe(size_t pipe) const {
  return std::accumulate(size_of_room, size_of_room + pipe, sizeof(*this));
}
