// Reads the files of the text check from the configuration folder.
//
// While one is read, the folder's lock keeps whoever replaces files there waiting:
// a file is read whole as it was, or whole as it will be.
#pragma once

#include <cstdint>
#include <string>

namespace kyt_sdk_impl {

struct VocabularyFile {
  std::string name;  // in the configuration folder
  bool encrypted = false;
};

// The text of a vocabulary. 0, or -1 for a plain file that can't be read; for an
// encrypted one 1 for a size that it can't have, 4 when it can't be read, 5 when it
// doesn't decipher to the text that it promises.
//
// An encrypted file is the MD5 digest of the text in 32 hexadecimal characters, and
// the text in whole blocks of AES-128 (ECB), under the key "vocabulary" of the key
// file. A NUL ends the text.
int32_t read_vocabulary(const VocabularyFile& file, std::string* text);

// 0, or -1 when the file can't be read. It doesn't wait for the folder's lock.
int32_t read_special_words(const std::string& name, std::string* text);

}  // namespace kyt_sdk_impl
