// The steps that MD5, SHA-1 and SHA-256 are made of: a first state, and what a block of 64
// bytes makes of it. For a digest of data at hand, see md5.h.
#pragma once

#include <cstddef>
#include <cstdint>

namespace QOL_LIB {

struct Md5Context {
  uint64_t total_bytes_;      // of all the data
  uint64_t left_over_bytes_;  // of them, those after the last whole block
  uint32_t state_[4];
};
struct Sha1Context {
  uint64_t counters_[2];  // for the caller's use
  uint32_t state_[5];
};
struct Sha256Context {
  uint64_t counters_[2];
  uint32_t state_[8];
};

void md5_init(Md5Context* context);
void md5_transform(Md5Context* context, const uint8_t block[64]);

// `data` is the last part of the data, `length` its length: it ends with the bytes left over.
void md5_final(const Md5Context& context, const uint8_t* data, size_t length, uint8_t digest[16]);

int32_t sha1_init(Sha1Context* context);  // always 0
void sha1_transform(Sha1Context* context, const uint8_t block[64]);

int32_t sha256_init(Sha256Context* context);  // always 0
void sha256_transform(Sha256Context* context, const uint8_t block[64]);

}  // namespace QOL_LIB
