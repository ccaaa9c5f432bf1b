// Directories, and the parts of a path. Paths are native or drive paths (see drive_root.h). Both
// '/' and '\' separate their parts, but the system gets a path that begins with '/' as it is.
#pragma once

#include <dirent.h>

#include <string>
#include <string_view>
#include <vector>

namespace QOL_OS {

// Returns the path up to and including its last separator, or "./" if it has none.
std::string_view dirname(std::string_view path);

// Returns what follows the last separator.
std::string_view basename(std::string_view path);

std::string getcwd();
int chdir(std::string_view path);

bool is_directory(std::string_view path);

// Make a folder. By default only its owner may enter it, since code and vocabularies are loaded
// from there. Both return 0, also if the folder exists already, or -1.
int mkdir(std::string_view path);
int mkdir_path(std::string_view path, mode_t mode = 0700);  // also makes the folders above it

int rmdir(std::string_view path);
int remove_all(std::string_view path);  // the folder with everything in it

// Returns the names in a folder, without "." and "..", in no order; none if it can't be read.
std::vector<std::string> names_in(std::string_view path);

using QOL_DIR = ::DIR;
using QOL_dirent = ::dirent;

QOL_DIR* opendir(std::string_view path);
using ::closedir;
using ::readdir;

// Copies the next entry into `entry` and points `*result` at it. After the last entry, `*result` is
// null. Always returns 0.
int readdir_r(QOL_DIR* folder, QOL_dirent* entry, QOL_dirent** result);

// Lists the entries that `filter` accepts, or all if it is null, "." and ".." included. Returns
// their number, or -1. If that is above 0, free_scandir() must free the list; otherwise `*list`
// stays as it was.
int scandir(std::string_view path, QOL_dirent*** list, int (*filter)(const QOL_dirent*),
            int (*comparison)(const QOL_dirent**, const QOL_dirent**));
void free_scandir(int count, QOL_dirent** list);

}  // namespace QOL_OS
