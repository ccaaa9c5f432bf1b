#include "commlib/qollib/os/file/drive_root.h"

#include <ctype.h>
#include <errno.h>
#include <pwd.h>
#include <stdlib.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <new>
#include <vector>

namespace QOL_OS {
namespace {

std::string home_folder() {
  std::vector<char> texts(16384);
  passwd entry{};
  passwd* found = nullptr;
  const int error = getpwuid_r(geteuid(), &entry, texts.data(), texts.size(), &found);
  if (found) return found->pw_dir;
  // Without this, a shortage would look like a user without an entry, for good.
  if (error == EMFILE || error == ENFILE || error == ENOMEM) throw std::bad_alloc();
  const char* home = secure_getenv("HOME");  // a container's user may have no entry
  return home ? home : "";
}

std::string find_root() {
  const char* named = secure_getenv("KYT_SDK_ROOT");
  return named && *named ? std::filesystem::absolute(named).string() : home_folder() + "/.kyt_sdk";
}

std::atomic<const char*> set_root{nullptr};

bool has_drive_letter(std::string_view path) {
  return path.size() >= 2 && path[1] == ':' && isalpha(static_cast<unsigned char>(path[0]));
}

}  // namespace

std::string drive_root() {
  if (const char* const set = set_root) return set;
  // A plain static would be destroyed when the process ends, while threads still open files.
  static const auto* const found = new std::string(find_root());
  return *found;
}

const char* set_drive_root(const char* root) { return set_root.exchange(root); }

std::string native_path(std::string_view path) {
  if (path.starts_with('/')) return std::string(path);
  std::string native(path);
  std::replace(native.begin(), native.end(), '\\', '/');
  if (!has_drive_letter(path)) return native;

  // As on a real drive, ".." stops at the top.
  native = std::filesystem::path("/" + native.substr(2)).lexically_normal().string();
  const size_t first_end = std::min(native.find('/', 1), native.size());
  if (strcasecmp(native.substr(0, first_end).c_str(), "/temp") == 0) {
    native.replace(0, first_end, "/TEMP");
  }
  return drive_root() + native;
}

}  // namespace QOL_OS
