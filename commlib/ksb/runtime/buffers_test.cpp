/*
 * Checks the buffers on small local arrays: first that numbers and bytes come back as they were
 * written, in the expected byte order, then that refused calls leave position and memory alone.
 */
#include "commlib/ksb/runtime/buffers.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

TEST(Buffers, WriteAndReadTheMostSignificantByteFirst) {
  // The writes below fill the array exactly: 1 + 2 + 4 + 4 + 8 + 3 = 22 bytes.
  uint8_t bytes[22] = {};
  KsbWriteBuf out(bytes, sizeof bytes);
  EXPECT_EQ(out.write_uint8(0x01), 0);
  EXPECT_EQ(out.write_uint16(0x0203), 0);
  EXPECT_EQ(out.write_uint32(0x04050607), 0);
  EXPECT_EQ(out.write_int32(-2), 0);
  EXPECT_EQ(out.write_uint64(0x08090a0b0c0d0e0f), 0);
  EXPECT_EQ(out.write_bytes("abc", 3), 0);
  const uint8_t expected[] = {1, 2, 3,  4,  5,  6,  7,  0xff, 0xff, 0xff, 0xfe,
                              8, 9, 10, 11, 12, 13, 14, 15,   'a',  'b',  'c'};
  EXPECT_EQ(std::memcmp(bytes, expected, sizeof bytes), 0);

  KsbReadBuf in(bytes, sizeof bytes);
  uint8_t u8 = 0;
  uint16_t u16 = 0;
  uint32_t u32 = 0;
  int32_t i32 = 0;
  uint64_t u64 = 0;
  char text[3];
  EXPECT_EQ(in.read_uint8(&u8) + in.read_uint16(&u16) + in.read_uint32(&u32) + in.read_int32(&i32) +
                in.read_uint64(&u64) + in.read_bytes(text, 3),
            0);
  EXPECT_EQ(u8, 0x01);
  EXPECT_EQ(u16, 0x0203);
  EXPECT_EQ(u32, 0x04050607u);
  EXPECT_EQ(i32, -2);
  EXPECT_EQ(u64, 0x08090a0b0c0d0e0fu);
  EXPECT_EQ(in.rest(), 0u);
}

TEST(Buffers, RefuseWhatDoesNotFitAndStayWhereTheyAre) {
  uint8_t bytes[3] = {};
  KsbWriteBuf out(bytes, sizeof bytes);
  EXPECT_EQ(out.write_uint32(1), ksb::kOutputFull);
  EXPECT_EQ(out.write_bytes(nullptr, 1), ksb::kNullPointer);
  EXPECT_EQ(out.write_bytes("abcd", 4), ksb::kOutputFull);
  EXPECT_EQ(out.position, 0u);
  // Nothing has been written yet, so the limit is the buffer's size and not its position. Place 1
  // leaves exactly two bytes; place 2 leaves one.
  EXPECT_EQ(out.write_uint16_at(0x0102, 1), 0);
  EXPECT_EQ(out.write_uint16_at(0x0102, 2), ksb::kOutputFull);
  EXPECT_EQ(out.write_uint32_at(1, SIZE_MAX), ksb::kOutputFull);
  EXPECT_EQ(out.position, 0u);
  // This is the low byte of 0x0102 from place 1. A partial write at place 2 would have left 1
  // here.
  EXPECT_EQ(bytes[2], 2);

  KsbReadBuf in(bytes, sizeof bytes);
  // The 7 shows that a refused read does not touch its destination.
  uint32_t value = 7;
  EXPECT_EQ(in.read_uint32(&value), ksb::kInputShort);
  EXPECT_EQ(in.read_bytes(&value, 4), ksb::kInputShort);
  EXPECT_EQ(in.read_bytes(nullptr, 1), ksb::kNullPointer);
  EXPECT_EQ(value, 7u);
  EXPECT_EQ(in.position, 0u);
}

}  // namespace
