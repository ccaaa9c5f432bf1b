/*
 * Checks md5() and md5_file() against the system's md5sum and against fixed digests. Helpers turn
 * digests into hexadecimal text, so that the results of both functions and of the command can be
 * compared directly. The other tests cover input that comes in pieces, files that can't be read,
 * and OpenSSL's FIPS setting.
 */
#include "commlib/qollib/hash/md5.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <sys/stat.h>

#include <cstdio>
#include <fstream>
#include <string>
#include <thread>

#include "commlib/qollib/text/hex_text.h"
#include "testing/files/temp_root.h"

namespace {

std::string hex(const uint8_t* digest) { return QOL_LIB::hex_text(digest, QOL_LIB::kMd5Bytes); }

std::string file_digest(const std::string& path) {
  uint8_t digest[QOL_LIB::kMd5Bytes];
  return QOL_LIB::md5_file(path, digest) == 0 ? hex(digest) : "unreadable";
}

std::string md5sum(const std::string& path) {
  char line[33] = {};
  FILE* output = popen(("md5sum " + path).c_str(), "r");
  // The command prints the 32 digits before the file's name, so the rest of its line is not read.
  // If it prints nothing, the text is empty and equals no digest.
  const size_t got = fread(line, 1, 32, output);
  pclose(output);
  return std::string(line, got);
}

std::string some_bytes(size_t size) {
  std::string bytes(size, '\0');
  // i * 31 alone would repeat after 256 bytes. The second term shifts each further group of 256 by
  // one, so that mixed-up blocks change the digest.
  for (size_t i = 0; i < size; ++i) bytes[i] = static_cast<char>(i * 31 + i / 256);
  return bytes;
}

TEST(Md5, SaysWhatMd5sumSays) {
  TempRoot root;
  const std::string path = root.path() + "/file";
  // 55 bytes are the most that fit into one block with their padding, and 56 need a second. 655360
  // is exactly one chunk of md5_file(), one byte more needs a second read, and 1500000 bytes need
  // three.
  for (const size_t size : {0, 55, 56, 64, 655360, 655361, 1500000}) {
    const std::string bytes = some_bytes(size);
    std::ofstream(path, std::ios::binary) << bytes;
    uint8_t digest[QOL_LIB::kMd5Bytes];
    EXPECT_EQ(hex(QOL_LIB::md5(bytes.data(), bytes.size(), digest)), md5sum(path)) << size;
    EXPECT_EQ(file_digest(path), md5sum(path)) << size;
  }
}

// From a pipe, a read gets only the bytes that are there. Here these are 100, which is no whole
// number of blocks.
TEST(Md5, AFileMayComeInPiecesOfAnySize) {
  TempRoot root;
  const std::string path = root.path() + "/pipe";
  ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);
  const std::string bytes = some_bytes(1000);
  // Opening a pipe waits for the other end, so the writer needs a thread of its own.
  std::thread writer([&] {
    std::ofstream pipe(path, std::ios::binary);
    for (size_t i = 0; i < bytes.size(); i += 100) {
      // The flush sends each piece by itself, and the pause lets the reader fetch it before the
      // next one comes.
      pipe.write(&bytes[i], 100).flush();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  });
  const std::string digest = file_digest(path);
  writer.join();
  uint8_t expected[QOL_LIB::kMd5Bytes];
  EXPECT_EQ(digest, hex(QOL_LIB::md5(bytes.data(), bytes.size(), expected)));
}

TEST(Md5, LeavesTheDigestOfAnUnreadableFile) {
  TempRoot root;
  uint8_t digest[QOL_LIB::kMd5Bytes] = {42};
  EXPECT_EQ(QOL_LIB::md5_file(root.path() + "/missing", digest), -1);
  // A folder can be opened but not read, so this fails later than the missing file does.
  EXPECT_EQ(QOL_LIB::md5_file(root.path(), digest), -1);
  EXPECT_EQ(digest[0], 42);
}

TEST(Md5, WorksWhereOpenSslIsSetToFips) {
  // The setting holds for the whole process, so it is taken back at the end for the tests that
  // follow.
  EVP_default_properties_enable_fips(nullptr, 1);
  uint8_t digest[QOL_LIB::kMd5Bytes] = {};
  EXPECT_EQ(hex(QOL_LIB::md5("abc", 3, digest)), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(file_digest("/dev/null"), "d41d8cd98f00b204e9800998ecf8427e");
  EVP_default_properties_enable_fips(nullptr, 0);
}

}  // namespace
