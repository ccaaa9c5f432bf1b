/*
 * Plays the pipe's part with a bare ring: the tests choose the positions, write frames there, and
 * read them back or erase them. One thread does it all, so a slow writer is shown by writing the
 * later position first.
 */
#include "derivuz/kyt_sdk/link/pipe/frame_ring.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/link/testing/pipe_frame.h"

namespace kyt_sdk_impl {
namespace {

TEST(FrameRing, ShowsNothingWhereASlowerWriterHasYetToFinish) {
  const auto ring = FrameRing::make(100);
  ring->write(12, pipe_frame(9, 'b').data());
  EXPECT_EQ(ring->read(0), nullptr);

  ring->write(0, pipe_frame(10, 'a').data());
  EXPECT_EQ(copy_of_frame(ring->read(0)), pipe_frame(10, 'a'));
  EXPECT_EQ(ring->erase(0), 12u);
  EXPECT_EQ(copy_of_frame(ring->read(12)), pipe_frame(9, 'b'));
}

// Players write most bytes of a frame, and could otherwise forge other frames.
TEST(FrameRing, NeverTakesTheBytesOfAnOldFrameForANewOne) {
  const auto ring = FrameRing::make(100);
  ring->write(0, pipe_frame(99).data());
  ring->erase(0);
  // Positions 100 to 196 fall on offsets 0 to 96, the words that the erased frame lay in.
  for (uint64_t position = 100; position < 200; position += FrameRing::kWord)
    EXPECT_EQ(ring->read(position), nullptr) << position;
}

TEST(FrameRing, KeepsTheLongestFrameInOnePieceAtItsVeryEnd) {
  const auto ring = FrameRing::make(kLongestFrame);
  const uint64_t last = ring->size() - FrameRing::kWord;
  ring->write(last, pipe_frame(kLongestFrame).data());
  EXPECT_TRUE(copy_of_frame(ring->read(last)) == pipe_frame(kLongestFrame));
  // The erased room is as long as the ring, so this is the same offset again.
  EXPECT_EQ(ring->read(last + ring->erase(last)), nullptr);
}

}  // namespace
}  // namespace kyt_sdk_impl
