#include "testing/files/vocabulary_writer.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <iterator>
#include <stdexcept>

#include "commlib/qollib/hash/md5.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/text/hex_text.h"
#include "testing/eventually.h"

namespace {

constexpr char kFolder[] = "C:\\TEMP\\kytsdk_cfg\\";
constexpr char kVocabularyKey[] = "00112233445566AA";

void check(bool done) {
  if (!done) throw std::runtime_error("can't write a test's vocabulary");
}

}  // namespace

void write_test_keys() {
  QOL_OS::mkdir_path(QOL_OS::drive_root());
  std::ofstream(QOL_OS::native_path("C:\\kytsdk_keys.txt"))
      << "# made for tests\nvocabulary " << kVocabularyKey << "\n";
}

void write_vocabulary(const std::string& name, const std::string& text) {
  check(QOL_OS::mkdir_path(kFolder) == 0);
  std::ofstream(QOL_OS::native_path(kFolder + name + ".new"), std::ios::binary) << text;
  check(QOL_OS::rename(kFolder + name + ".new", kFolder + name) == 0);
}

void write_encrypted_vocabulary(const std::string& name, const std::string& text) {
  write_vocabulary(name, encrypt_vocabulary(text));
}

SlowVocabulary::SlowVocabulary(const std::string& name)
    : path_(QOL_OS::native_path(kFolder + name)) {
  check(QOL_OS::mkdir_path(kFolder) == 0 && mkfifo(path_.c_str(), 0600) == 0);
}

bool SlowVocabulary::has_reader() {
  if (pipe_ < 0) pipe_ = open(path_.c_str(), O_WRONLY | O_NONBLOCK);  // refused without a reader
  return pipe_ >= 0;
}

void SlowVocabulary::write(const std::string& text) {
  check(eventually([this] { return has_reader(); }) &&
        ::write(pipe_, text.data(), text.size()) == std::ssize(text) && close(pipe_) == 0);
}

std::string encrypt_vocabulary(std::string text) {
  text.resize((text.size() + 15) / 16 * 16);  // NULs fill the last block
  uint8_t digest[QOL_LIB::kMd5Bytes];
  QOL_LIB::md5(text.data(), text.size(), digest);

  std::string blocks(text.size(), '\0');
  int size = 0;
  EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
  check(EVP_EncryptInit_ex(context, EVP_aes_128_ecb(), nullptr,
                           reinterpret_cast<const unsigned char*>(kVocabularyKey), nullptr) &&
        EVP_CIPHER_CTX_set_padding(context, 0) &&
        EVP_EncryptUpdate(context, reinterpret_cast<unsigned char*>(blocks.data()), &size,
                          reinterpret_cast<const unsigned char*>(text.data()),
                          static_cast<int>(text.size())));
  EVP_CIPHER_CTX_free(context);
  return QOL_LIB::hex_text(digest, sizeof(digest), /*upper=*/true) + blocks;
}
