/*
 * Checks the block steps against digests from elsewhere. For MD5, a caller's whole sequence is
 * played through (init, whole blocks, final), and md5() gives the expected digest. The SHA steps
 * have no final function here, so their test pads a block by hand and reads the digest from the
 * state.
 */
#include "commlib/qollib/hash/digest_blocks.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "commlib/qollib/hash/md5.h"

namespace QOL_LIB {
namespace {

TEST(DigestBlocks, MakeTheMd5OfDataOfAnyLength) {
  std::vector<uint8_t> data(200);
  for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<uint8_t>(i * 7);
  // The lengths leave over 0 to 63 bytes. Up to 55, the padding fits into the last block, and from
  // 56 on it needs one more.
  for (size_t length = 0; length <= data.size(); ++length) {
    Md5Context context;
    md5_init(&context);
    size_t done = 0;
    for (; length - done >= 64; done += 64) md5_transform(&context, &data[done]);
    context.total_bytes_ = length;
    context.left_over_bytes_ = length - done;

    uint8_t digest[16], expected[16];
    md5_final(context, data.data(), length, digest);
    md5(data.data(), length, expected);
    EXPECT_EQ(memcmp(digest, expected, sizeof(digest)), 0) << length;
  }
}

// The first example of FIPS 180: "abc", padded to one block.
TEST(DigestBlocks, MakeThePublishedShaDigests) {
  // The padding starts with a single 1 bit, which is the byte 0x80. The bytes not named here are
  // zero.
  uint8_t block[64] = {'a', 'b', 'c', 0x80};
  // The length fills the last 8 bytes, highest byte first, so a small number only needs the last
  // one.
  block[63] = 24;  // the length of "abc" in bits

  Sha1Context sha1;
  EXPECT_EQ(sha1_init(&sha1), 0);
  sha1_transform(&sha1, block);
  EXPECT_EQ(std::vector<uint32_t>(sha1.state_, std::end(sha1.state_)),
            (std::vector<uint32_t>{0xa9993e36, 0x4706816a, 0xba3e2571, 0x7850c26c, 0x9cd0d89d}));

  Sha256Context sha256;
  EXPECT_EQ(sha256_init(&sha256), 0);
  sha256_transform(&sha256, block);
  EXPECT_EQ(std::vector<uint32_t>(sha256.state_, std::end(sha256.state_)),
            (std::vector<uint32_t>{0xba7816bf, 0x8f01cfea, 0x414140de, 0x5dae2223, 0xb00361a3,
                                   0x96177a9c, 0xb410ff61, 0xf20015ad}));
}

}  // namespace
}  // namespace QOL_LIB
