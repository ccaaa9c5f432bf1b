// In OpenSSL, only deprecated functions work on single blocks.
#define OPENSSL_SUPPRESS_DEPRECATED

#include "commlib/qollib/hash/digest_blocks.h"

#include <openssl/md5.h>
#include <openssl/sha.h>

#include <cstring>

namespace QOL_LIB {
namespace {

// Each of OpenSSL's contexts begins with the words of the state.
template <typename OpenSslContext, size_t kWords>
void init(int (*begin)(OpenSslContext*), uint32_t (&state)[kWords]) {
  OpenSslContext context;
  begin(&context);
  // The array that is passed sets kWords, so this copies 16 bytes for MD5, 20 for SHA-1 and 32 for
  // SHA-256.
  memcpy(state, &context, sizeof(state));
}

template <typename OpenSslContext, size_t kWords>
void transform(void (*step)(OpenSslContext*, const unsigned char*), uint32_t (&state)[kWords],
               const uint8_t* block) {
  OpenSslContext context;
  // Only the words of the state are filled in. The step for a single block reads none of the
  // context's other fields, such as its byte count.
  memcpy(static_cast<void*>(&context), state, sizeof(state));
  step(&context, block);
  memcpy(state, &context, sizeof(state));
}

}  // namespace

void md5_init(Md5Context* context) {
  *context = {};
  init(MD5_Init, context->state_);
}

void md5_transform(Md5Context* context, const uint8_t block[64]) {
  transform(MD5_Transform, context->state_, block);
}

void md5_final(const Md5Context& context, const uint8_t* data, size_t length, uint8_t digest[16]) {
  const size_t left_over = context.left_over_bytes_;
  // The bits that went through md5_transform(). Of 200 bytes, 8 are left over, so 192 * 8 = 1536
  // bits are done.
  const uint64_t bits_so_far = (context.total_bytes_ - left_over) * 8;
  MD5_CTX rest;
  // This also marks the context's buffer as empty. It has to come first, since it would reset the
  // state and the count that are set below.
  MD5_Init(&rest);
  memcpy(static_cast<void*>(&rest), context.state_, sizeof(context.state_));
  rest.Nl = static_cast<uint32_t>(bits_so_far);
  rest.Nh = static_cast<uint32_t>(bits_so_far >> 32);
  // MD5_Update() adds the left-over bytes to the count set above, and MD5_Final() writes the total
  // into the padding.
  MD5_Update(&rest, data + length - left_over, left_over);
  MD5_Final(digest, &rest);
}

int32_t sha1_init(Sha1Context* context) {
  *context = {};
  init(SHA1_Init, context->state_);
  return 0;
}

void sha1_transform(Sha1Context* context, const uint8_t block[64]) {
  transform(SHA1_Transform, context->state_, block);
}

int32_t sha256_init(Sha256Context* context) {
  *context = {};
  init(SHA256_Init, context->state_);
  return 0;
}

void sha256_transform(Sha256Context* context, const uint8_t block[64]) {
  transform(SHA256_Transform, context->state_, block);
}

}  // namespace QOL_LIB
