/*
 * Reads a file of the configuration folder, and deciphers and checks it if it is an encrypted
 * vocabulary. Both public functions read through read_config_file() and differ in how long they
 * wait for the lock. The steps for an encrypted file have a fixed order: its size is checked, its
 * blocks are deciphered and the digest is compared. Only then is the text cut at its NUL and freed
 * of a byte order mark.
 */
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary_file.h"

#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/aes.h>
#include <strings.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <string_view>

#include "commlib/qollib/hash/md5.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/text/byte_order_mark.h"
#include "commlib/qollib/text/hex_text.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/key_file.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkFileUtility::kConfigFolder;
using KytSdkFileUtility::kLockFile;

constexpr size_t kDigestSize = 32;  // in hexadecimal characters
constexpr size_t kBlockSize = 16;

// `digest` is in hexadecimal characters, small or capital.
bool has_md5(const std::string& text, const std::string& digest) {
  uint8_t md5[QOL_LIB::kMd5Bytes];
  QOL_LIB::md5(text.data(), text.size(), md5);
  const std::string found = QOL_LIB::hex_text(md5, sizeof(md5));
  SDK_LOG(kLogInfo, "transfer_encrypt_to_plain plain_md5 = %s, md5_after_decrypt = %s",
          digest.c_str(), found.c_str());
  return strcasecmp(found.c_str(), digest.c_str()) == 0;
}

// This doesn't use EVP: OpenSSL sets EVP up only once in a process, and if there was no memory at
// that moment, EVP never works.
bool decipher(std::string_view blocks, const std::string& key, std::string* text) {
  // A key of 128 bits has 16 bytes, as many as a block, so kBlockSize serves for both.
  if (key.size() != kBlockSize) return false;
  AES_KEY schedule;
  AES_set_decrypt_key(reinterpret_cast<const uint8_t*>(key.data()), 128, &schedule);
  *text = blocks;
  // `blocks` must be whole blocks, or the last round would write past the end;
  // decipher_vocabulary() checks this beforehand. In ECB no block depends on another, so each can
  // be deciphered in place.
  for (size_t at = 0; at < text->size(); at += kBlockSize) {
    auto* const block = reinterpret_cast<uint8_t*>(text->data() + at);
    AES_decrypt(block, block, &schedule);
  }
  return true;
}

int32_t read_config_file(const std::string& name, std::string* content,
                         std::chrono::milliseconds patience) {
  QOL_File_Lock lock;
  if (const int result = lock.open(kLockFile); result != 0) {
    SDK_LOG(kLogError, "file lock %s open error when read, ret: %d, error: %s", kLockFile, result,
            strerror(errno));
    return -1;
  }
  // A lock that isn't free in time is only logged, while a lock file that can't be opened has
  // already ended the read above.
  if (!lock.lock_read_within(patience))
    SDK_LOG(kLogError, "%s is held: reading without it", kLockFile);
  return QOL_OS::read_whole_file(kConfigFolder + name, content);
}

int32_t decipher_vocabulary(const std::string& name, const std::string& content,
                            std::string* text) {
  // The digest is as long as two blocks, so one test of the whole size is enough: 40 bytes fail,
  // 48 are a digest and one block, and 32 pass as a digest with no blocks.
  if (content.size() < kDigestSize || content.size() % kBlockSize != 0) {
    SDK_LOG(kLogError, "in UicThread::svc, get file size failed, file: %s, file_size = %zu",
            name.c_str(), content.size());
    return VocabularyFile::kWrongSize;
  }
  const std::string_view blocks = std::string_view(content).substr(kDigestSize);
  // The digest also covers what stands behind the NUL in the last block, so it must be compared
  // before the text is cut.
  if (!decipher(blocks, read_key("vocabulary"), text) ||
      !has_md5(*text, content.substr(0, kDigestSize))) {
    SDK_LOG(kLogError, "fatal error decrypt md5 is not same with file header");
    SDK_LOG(kLogError, "in UicThread::svc, transfer_encrypt_to_plain failed ret = -1");
    return VocabularyFile::kNotDeciphered;
  }
  // Without a NUL, find() returns npos, and min() keeps the whole text.
  text->resize(std::min(text->find('\0'), text->size()));
  return 0;
}

}  // namespace

int32_t read_vocabulary(const VocabularyFile& file, std::string* text) {
  constexpr std::chrono::seconds kPatience(1);
  std::string content;
  if (read_config_file(file.name, file.encrypted ? &content : text, kPatience) != 0) {
    SDK_LOG(kLogError, "in UicThread::svc, fopen failed, file: %s", file.name.c_str());
    return file.encrypted ? VocabularyFile::kEncryptedNotRead : VocabularyFile::kPlainNotRead;
  }
  const int32_t result = file.encrypted ? decipher_vocabulary(file.name, content, text) : 0;
  // This comes last because in an encrypted file the mark is part of what the digest covers.
  QOL_LIB::drop_byte_order_mark(text);
  return result;
}

int32_t read_special_words(const std::string& name, std::string* text) {
  const int32_t result = read_config_file(name, text, {});
  QOL_LIB::drop_byte_order_mark(text);
  return result;
}

}  // namespace kyt_sdk_impl
