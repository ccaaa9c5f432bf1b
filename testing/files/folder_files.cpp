#include "testing/files/folder_files.h"

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>

#include "commlib/qollib/hash/md5.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/text/hex_text.h"

namespace fs = std::filesystem;

std::string content_of(std::string_view path) {
  std::string content;
  QOL_OS::read_whole_file(path, &content);
  return content;
}

bool is_open(std::string_view path) {
  const auto leads_there = [file = fs::path(QOL_OS::native_path(path))](const auto& handle) {
    std::error_code closed_meanwhile;
    return fs::read_symlink(handle, closed_meanwhile) == file;
  };
  return std::ranges::any_of(fs::directory_iterator("/proc/self/fd"), leads_there);
}

Files files_in(std::string_view folder) {
  const fs::path top = QOL_OS::native_path(folder);
  Files files;
  for (const auto& entry : fs::recursive_directory_iterator(top)) {
    if (entry.is_directory()) continue;
    files[entry.path().lexically_relative(top)] = content_of(entry.path().native());
  }
  return files;
}

void write_files(std::string_view folder, const Files& files) {
  for (const auto& [name, content] : files) {
    const fs::path path = fs::path(QOL_OS::native_path(folder)) / name;
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << content;
  }
}

std::string id_of(std::string_view content) {
  uint8_t digest[QOL_LIB::kMd5Bytes];
  QOL_LIB::md5(content.data(), content.size(), digest);
  return QOL_LIB::hex_text(digest, sizeof(digest));
}

FullDisk::FullDisk(size_t room) {
  // With the signal ignored, a write fails and the process goes on.
  handler_before_ = std::signal(SIGXFSZ, SIG_IGN);
  getrlimit(RLIMIT_FSIZE, &limit_before_);
  const rlimit limit{room, limit_before_.rlim_max};
  setrlimit(RLIMIT_FSIZE, &limit);
}

FullDisk::~FullDisk() {
  setrlimit(RLIMIT_FSIZE, &limit_before_);
  std::signal(SIGXFSZ, handler_before_);
}
