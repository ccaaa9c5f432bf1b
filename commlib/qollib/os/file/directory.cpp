/*
 * Works on folders: splits paths, and makes, removes and lists folders. dirname() and basename()
 * only cut the text, while the others that take a path pass it through native_path() before the
 * system sees it. Making a folder that exists succeeds, and so does remove_all() on one that is
 * gone, so several processes may do either at once.
 */
#include "commlib/qollib/os/file/directory.h"

#include <errno.h>
#include <ftw.h>
#include <stddef.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <memory>

#include "commlib/qollib/os/file/drive_root.h"

namespace QOL_OS {
namespace {

// EEXIST also comes when a file has that name, so callers must check is_directory() afterwards.
int make_folder(const std::string& path, mode_t mode = 0700) {
  return ::mkdir(path.c_str(), mode) == 0 || errno == EEXIST ? 0 : -1;
}

}  // namespace

// Keeps the slash: a/b gives a/ here and b from basename(). The result may point into the given
// path, and is good only as long as that text.
std::string_view dirname(std::string_view path) {
  const size_t last = path.find_last_of("/\\");
  return last == path.npos ? "./" : path.substr(0, last + 1);
}

std::string_view basename(std::string_view path) {
  return path.substr(path.find_last_of("/\\") + 1);  // npos + 1 is 0
}

std::string getcwd() {
  std::error_code error;
  // With an error code to fill in, a failure gives an empty text and no exception.
  return std::filesystem::current_path(error).string();
}

int chdir(std::string_view path) { return ::chdir(native_path(path).c_str()); }

bool is_directory(std::string_view path) {
  std::error_code error;
  return std::filesystem::is_directory(native_path(path), error);
}

int mkdir(std::string_view path) {
  return make_folder(native_path(path)) == 0 && is_directory(path) ? 0 : -1;
}

int mkdir_path(std::string_view path, mode_t mode) {
  const std::string native = native_path(path);
  for (size_t end = 0; end < native.size();) {
    // For /a/b this makes /a, then /a/b. The search starts one past the last end, which also steps
    // over a leading slash; otherwise the first folder would have an empty name.
    end = std::min(native.find('/', end + 1), native.size());
    if (make_folder(native.substr(0, end), mode) != 0) return -1;
  }
  return is_directory(native) ? 0 : -1;
}

int rmdir(std::string_view path) { return ::rmdir(native_path(path).c_str()); }

// Not std::filesystem::remove_all(): it ends the process if it finds no memory.
int remove_all(std::string_view path) {
  // Another process may remove the same entries at the same time.
  const auto remove_entry = [](const char* path, const struct stat*, int, FTW*) {
    return ::remove(path) == 0 || errno == ENOENT ? 0 : -1;
  };
  constexpr int kMostOpenFolders = 8;
  const std::string native = native_path(path);
  // FTW_DEPTH visits the contents before their folder, which must be empty to be removed. FTW_PHYS
  // doesn't follow symbolic links, so the link goes and its target stays.
  while (nftw(native.c_str(), remove_entry, kMostOpenFolders, FTW_DEPTH | FTW_PHYS) != 0) {
    if (errno != ENOENT) return -1;
    // nftw() also gives up when a folder is gone that it was about to read.
    if (!is_directory(native)) return 0;
  }
  return 0;
}

std::vector<std::string> names_in(std::string_view path) {
  std::vector<std::string> names;
  // If the folder can't be opened, the pointer is null, closedir() isn't called and the list stays
  // empty.
  const std::unique_ptr<QOL_DIR, int (*)(QOL_DIR*)> folder(opendir(path), closedir);
  while (const QOL_dirent* entry = folder ? readdir(folder.get()) : nullptr) {
    const std::string_view name = entry->d_name;
    // Copies the name, as the next readdir() may overwrite the entry.
    if (name != "." && name != "..") names.emplace_back(name);
  }
  return names;
}

QOL_DIR* opendir(std::string_view path) { return ::opendir(native_path(path).c_str()); }

int readdir_r(QOL_DIR* folder, QOL_dirent* entry, QOL_dirent** result) {
  const QOL_dirent* next = readdir(folder);
  // The system's entry may end right behind its name: copying the whole type could read too far.
  if (next) memcpy(entry, next, offsetof(QOL_dirent, d_name) + strlen(next->d_name) + 1);
  *result = next ? entry : nullptr;
  return 0;
}

int scandir(std::string_view path, QOL_dirent*** list, int (*filter)(const QOL_dirent*),
            int (*comparison)(const QOL_dirent**, const QOL_dirent**)) {
  QOL_dirent** found = nullptr;
  const int count = ::scandir(native_path(path).c_str(), &found, filter, comparison);
  // The caller gets a list, and has to free it, only if the count is positive. With 0 or -1 its
  // pointer stays unchanged, and an array without entries is freed here.
  if (count > 0) {
    *list = found;
  } else {
    free(found);
  }
  return count;
}

void free_scandir(int count, QOL_dirent** list) {
  // Each entry is an allocation of its own, and must go before the array that points to it.
  for (int i = 0; i < count; ++i) free(list[i]);
  free(list);
}

}  // namespace QOL_OS
