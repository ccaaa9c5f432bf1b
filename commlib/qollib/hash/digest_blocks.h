// The single steps of MD5, SHA-1 and SHA-256. An init function sets the first state, and a
// transform function changes it with a block of 64 bytes. md5.h makes the MD5 digest of data in one
// call.
#pragma once

#include <cstddef>
#include <cstdint>

namespace QOL_LIB {

struct Md5Context {
  // The caller sets these two before md5_final().
  uint64_t total_bytes_;      // the length of all the data
  uint64_t left_over_bytes_;  // how many bytes follow the last whole block
  uint32_t state_[4];
};
struct Sha1Context {
  uint64_t counters_[2];  // for the caller: nothing here uses them
  uint32_t state_[5];
};
struct Sha256Context {
  uint64_t counters_[2];  // for the caller: nothing here uses them
  uint32_t state_[8];
};

void md5_init(Md5Context* context);
void md5_transform(Md5Context* context, const uint8_t block[64]);

// Writes the digest after all whole blocks went through md5_transform(). `data` may be all the data
// or its end: only the last `left_over_bytes_` of its `length` bytes are read.
void md5_final(const Md5Context& context, const uint8_t* data, size_t length, uint8_t digest[16]);

int32_t sha1_init(Sha1Context* context);  // always 0
void sha1_transform(Sha1Context* context, const uint8_t block[64]);

int32_t sha256_init(Sha256Context* context);  // always 0
void sha256_transform(Sha256Context* context, const uint8_t block[64]);

}  // namespace QOL_LIB
