// Reads the files of the text check from the configuration folder.
//
// Processes that replace files there hold the folder's lock. A reader of a vocabulary waits for it,
// to get the new file rather than the old one. But its holder may hang. So the reader waits only
// for a moment, and then reads without the lock, which is safe: each file is replaced as a whole.
#pragma once

#include <cstdint>
#include <string>

namespace kyt_sdk_impl {

struct VocabularyFile {
  // Why a file can't be used. The statistics count failed loads of encrypted files by these
  // numbers.
  enum Failure : int32_t {
    kPlainNotRead = -1,
    kWrongSize = 1,  // no encrypted file can have this size
    kEncryptedNotRead = 4,
    kNotDeciphered = 5,  // the key is missing, or the text has another digest
  };

  std::string name;  // in the configuration folder
  bool encrypted = false;
};

// Reads the text of a vocabulary. Waits for the lock for one second at most. Returns 0 or a
// VocabularyFile::Failure.
//
// An encrypted file is an MD5 digest in 32 hexadecimal characters, and the text in whole blocks of
// AES-128 (ECB), under the key "vocabulary" of the key file. A NUL ends the text. The digest is
// that of the whole blocks before their encryption.
int32_t read_vocabulary(const VocabularyFile& file, std::string* text);

// 0, or -1 when the file can't be read. It doesn't wait for the lock.
int32_t read_special_words(const std::string& name, std::string* text);

}  // namespace kyt_sdk_impl
