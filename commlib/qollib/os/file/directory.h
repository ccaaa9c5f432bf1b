// Directories, and the parts of a path. Paths are native or drive paths (see
// drive_root.h), so both '/' and '\' separate their parts.
#pragma once

#include <dirent.h>

#include <string>
#include <string_view>
#include <vector>

namespace QOL_OS {

// The path up to and including its last separator; "./" when it has none.
std::string_view dirname(std::string_view path);

// What follows the last separator.
std::string_view basename(std::string_view path);

std::string getcwd();
int chdir(std::string_view path);

bool is_directory(std::string_view path);

// Folders are made for their owner alone, unless told otherwise: code and vocabularies
// are loaded from them. Both give 0 when the folder stands already.
int mkdir(std::string_view path);
int mkdir_path(std::string_view path, mode_t mode = 0700);  // with every folder on the way

int rmdir(std::string_view path);
int remove_all(std::string_view path);  // the folder with everything in it

// What a folder holds, without "." and "..", in no order. Nothing when it can't be read.
std::vector<std::string> names_in(std::string_view path);

using QOL_DIR = ::DIR;
using QOL_dirent = ::dirent;

QOL_DIR* opendir(std::string_view path);
using ::closedir;
using ::readdir;

// Copies the next entry into `entry` and points `result` at it, or at nothing after the last.
// Always 0.
int readdir_r(QOL_DIR* folder, QOL_dirent* entry, QOL_dirent** result);

// Lists the entries that `filter` takes (all without one), "." and ".." included,
// and gives their number or -1. free_scandir() releases the list; a result of 0
// leaves it untouched.
int scandir(std::string_view path, QOL_dirent*** list, int (*filter)(const QOL_dirent*),
            int (*comparison)(const QOL_dirent**, const QOL_dirent**));
void free_scandir(int count, QOL_dirent** list);

}  // namespace QOL_OS
