#include "commlib/ksb/runtime/stretches.h"

#include <algorithm>

namespace ksb {
namespace {

// Copies the whole numbers and blocks of one run that fit into `room`, and returns their bytes.
size_t copy_what_fits(uint8_t* to, const uint8_t* from, size_t room, const Op& step) {
  size_t done = 0;
  for (const Stretch* stretch = step.stretches; stretch != step.stretches + step.count; ++stretch) {
    const size_t unit = stretch->width ? stretch->width : stretch->bytes;
    const size_t left = room - done;
    const size_t bytes = left < stretch->bytes ? left / unit * unit : stretch->bytes;
    copy_stretch(to + done, from + done, {stretch->width, static_cast<uint32_t>(bytes)});
    done += bytes;
    if (bytes < stretch->bytes) break;
  }
  return done;
}

}  // namespace

size_t copy_runs(uint8_t* to, const uint8_t* from, size_t room, const Op& step, size_t count) {
  const size_t whole = std::min(room / step.size, count);
  const size_t done = whole * step.size;
  if (step.count == 1 && step.stretches->width) {  // all numbers have the same width
    copy_stretch(to, from, {step.stretches->width, static_cast<uint32_t>(done)});
  } else {
    for (size_t at = 0; at < done; at += step.size) {
      copy_run(to + at, from + at, step.stretches, step.count);
    }
  }
  return whole == count ? done : done + copy_what_fits(to + done, from + done, room - done, step);
}

}  // namespace ksb
