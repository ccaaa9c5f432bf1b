// Writes vocabularies into the configuration folder of a test's drive root, in the same form as the
// tool that operators make them with. A line such as "12 bad 1" makes "bad" a dirty word of level
// 12 (uic/engine/vocabulary/vocabulary_line.h).
#pragma once

#include <string>

// Writes the key file, with keys made for tests.
void write_test_keys();

// Replaces the file C:\TEMP\kytsdk_cfg\NAME in one step, so that no reader sees half of it.
void write_vocabulary(const std::string& name, const std::string& text);
void write_encrypted_vocabulary(const std::string& name, const std::string& text);

// C:\TEMP\kytsdk_cfg\NAME as on a slow disk: its reader waits until the test calls write().
class SlowVocabulary {
 public:
  explicit SlowVocabulary(const std::string& name);

  // Whether somebody has begun to read it.
  bool has_reader();
  // Waits for the reader.
  void write(const std::string& text);

 private:
  const std::string path_;
  int pipe_ = -1;
};

// Returns the bytes of an encrypted vocabulary.
std::string encrypt_vocabulary(std::string text);
