/*
 * Writes plain, encrypted and damaged vocabularies into a temporary root, and checks what
 * read_vocabulary() makes of them.
 */
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary_file.h"

#include <gtest/gtest.h>

#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"

namespace {

using kyt_sdk_impl::read_vocabulary;

TEST(VocabularyFile, ReadsPlainAndEncryptedFiles) {
  const std::string text = "12 bad 1\n15 worse 1\n";
  const std::string encrypted = encrypt_vocabulary(text);
  std::string small_digest = encrypted, other_text = encrypted;
  for (int i = 0; i < 32; ++i) small_digest[i] = static_cast<char>(tolower(small_digest[i]));
  // One changed bit makes the last block decipher to something else, so the digest no longer fits.
  other_text.back() ^= 1;

  // The size decides which failure is expected. 16 bytes are less than a digest and 40 leave half
  // a block, so both give 1. 48 are a digest and one whole block, so only the digest shows that
  // the rest is missing, which gives 5.
  const struct {
    const char* behaviour;
    std::string file;
    bool encrypted;
    int32_t result;
    std::string text;
  } cases[] = {
      {"plain", text, false, 0, text},
      {"behind a byte order mark", "\ufeff" + text, false, 0, text},
      {"encrypted", encrypted, true, 0, text},
      {"a digest in small letters", small_digest, true, 0, text},
      {"encrypted with that mark", encrypt_vocabulary("\ufeff" + text), true, 0, text},
      {"an empty text", encrypt_vocabulary(""), true, 0, ""},
      {"too short", encrypted.substr(0, 16), true, 1, ""},
      {"not in whole blocks", encrypted.substr(0, 40), true, 1, ""},
      {"cut short", encrypted.substr(0, 48), true, 5, ""},
      {"changed", other_text, true, 5, ""},
  };
  TempRoot root;
  write_test_keys();
  for (const auto& test : cases) {
    SCOPED_TRACE(test.behaviour);
    write_vocabulary("words", test.file);
    std::string read;
    EXPECT_EQ(read_vocabulary({"words", test.encrypted}, &read), test.result);
    // After a failure `read` may hold wrongly deciphered bytes, so it is only compared after a
    // success.
    EXPECT_EQ(test.result == 0 ? read : "", test.text);
  }
}

TEST(VocabularyFile, FailsWithoutTheFileOrTheKey) {
  TempRoot root;
  std::string text;
  EXPECT_EQ(read_vocabulary({"words", false}, &text), -1);
  EXPECT_EQ(read_vocabulary({"words", true}, &text), 4);
  // The file has a proper size, so reading gets as far as the key, which this test hasn't written.
  write_encrypted_vocabulary("words", "12 bad 1");
  EXPECT_EQ(read_vocabulary({"words", true}, &text), 5);
}

}  // namespace
