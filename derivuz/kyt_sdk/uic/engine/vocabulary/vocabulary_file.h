// Reads the files of the text check from the configuration folder.
//
// While one is read, the folder's lock keeps whoever replaces files there waiting:
// a file is read whole as it was, or whole as it will be.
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

// Reads the text of a vocabulary. Returns 0 or a VocabularyFile::Failure.
//
// An encrypted file is the MD5 digest of the text in 32 hexadecimal characters, and
// the text in whole blocks of AES-128 (ECB), under the key "vocabulary" of the key
// file. A NUL ends the text.
int32_t read_vocabulary(const VocabularyFile& file, std::string* text);

// 0, or -1 when the file can't be read. It doesn't wait for the folder's lock.
int32_t read_special_words(const std::string& name, std::string* text);

}  // namespace kyt_sdk_impl
