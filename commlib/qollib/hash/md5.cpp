#include "commlib/qollib/hash/md5.h"

#include <openssl/evp.h>

#include <memory>
#include <vector>

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/thread/interruption.h"

namespace QOL_LIB {

uint8_t* md5(const void* data, size_t length, uint8_t digest[kMd5Bytes]) {
  EVP_Digest(data, length, digest, nullptr, EVP_md5(), nullptr);
  return digest;
}

int32_t md5_file(std::string_view path, uint8_t digest[kMd5Bytes]) {
  const int file = QOL_OS::open(path, O_RDONLY);
  if (file < 0) return -1;

  const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(),
                                                                        EVP_MD_CTX_free);
  EVP_DigestInit_ex(context.get(), EVP_md5(), nullptr);
  std::vector<uint8_t> chunk(640 * 1024);
  ssize_t got;
  while ((got = QOL_OS::read(file, chunk.data(), chunk.size())) > 0 && !QOL_OS::interrupted()) {
    EVP_DigestUpdate(context.get(), chunk.data(), static_cast<size_t>(got));
  }
  QOL_OS::close(file);
  return got == 0 && EVP_DigestFinal_ex(context.get(), digest, nullptr) ? 0 : -1;
}

}  // namespace QOL_LIB
