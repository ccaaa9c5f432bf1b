// Reads and writes whole folders, for tests of code that writes files.
//
//   EXPECT_EQ(files_in("C:\\TEMP\\cfg"), (Files{{"a.txt", "new"}, {"inner/b.txt", "text"}}));
#pragma once

#include <sys/resource.h>

#include <map>
#include <string>
#include <string_view>

using Files = std::map<std::string, std::string>;  // the contents, by path below the folder

std::string content_of(std::string_view path);  // empty if there is no such file
bool is_open(std::string_view path);            // in this process

Files files_in(std::string_view folder);
void write_files(std::string_view folder, const Files& files);

// The id that a file with this content has: its MD5.
std::string id_of(std::string_view content);

// FullDisk: as long as it exists, no file of this process can grow beyond `room` bytes.
class FullDisk {
 public:
  explicit FullDisk(size_t room);
  ~FullDisk();

 private:
  rlimit limit_before_;
  void (*handler_before_)(int);
};
