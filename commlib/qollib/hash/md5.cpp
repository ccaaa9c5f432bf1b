#include "commlib/qollib/hash/md5.h"

// The digest only tells files apart, and protects nothing. OpenSSL's newer functions (EVP) refuse
// MD5 if OpenSSL is set to FIPS, and fail if there is no memory. The deprecated ones always work.
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/md5.h>

#include <vector>

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/thread/interruption.h"

namespace QOL_LIB {

uint8_t* md5(const void* data, size_t length, uint8_t digest[kMd5Bytes]) {
  return MD5(static_cast<const uint8_t*>(data), length, digest);
}

int32_t md5_file(std::string_view path, uint8_t digest[kMd5Bytes]) {
  std::vector<uint8_t> chunk(640 * 1024);
  const int file = QOL_OS::open(path, O_RDONLY);
  if (file < 0) return -1;

  MD5_CTX context;
  MD5_Init(&context);
  ssize_t got;
  while ((got = QOL_OS::read(file, chunk.data(), chunk.size())) > 0 && !QOL_OS::interrupted()) {
    MD5_Update(&context, chunk.data(), static_cast<size_t>(got));
  }
  QOL_OS::close(file);
  return got == 0 && MD5_Final(digest, &context) ? 0 : -1;
}

}  // namespace QOL_LIB
