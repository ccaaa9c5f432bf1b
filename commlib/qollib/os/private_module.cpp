#include "commlib/qollib/os/private_module.h"

#include <dlfcn.h>
#include <errno.h>
#include <string.h>
#include <sys/mman.h>
#include <sys/sendfile.h>

#include <filesystem>
#include <utility>

#include "commlib/qollib/os/dynamic_module.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/file/quiet_writes.h"

namespace QOL_OS {
namespace {

// Copies a file into memory, and opens the copy. Returns 0 or the error number.
int copy_to_memory(std::string_view path, int* copy) {
  constexpr size_t kStep = 1 << 30;
  constexpr size_t kLongestName = 200;
  const std::string name = std::filesystem::path(path).filename().string().substr(0, kLongestName);
  *copy = memfd_create(name.c_str(), MFD_CLOEXEC);
  const int file = *copy < 0 ? -1 : open(path, O_RDONLY);
  if (file < 0) return errno;
  const QuietWrites quiet;
  ssize_t copied = 0;
  do {
    copied = sendfile(*copy, file, nullptr, kStep);
  } while (copied > 0 || (copied < 0 && errno == EINTR));
  const int error = copied < 0 ? errno : 0;
  close(file);
  return error;
}

// Returns a path to an open file. No module is loaded under this path yet. The path has the number
// of the file's descriptor. A module that the system couldn't unload keeps its path after its file
// is closed, and the next file may get the same number: dlopen() would then return the old module.
// Each further slash makes another path to the same file.
std::string unused_path_of(int file) {
  std::error_code ignored;  // dlopen() will say what is wrong
  std::string folder = std::filesystem::canonical("/proc/self/fd", ignored);
  for (;;) {
    folder += '/';
    const std::string path = folder + std::to_string(file);
    void* const other = ::dlopen(path.c_str(), RTLD_LAZY | RTLD_NOLOAD);
    if (!other) return path;
    dlclose(other);
  }
}

}  // namespace

bool PrivateModule::load(std::string_view path, std::string* reason) {
  unload();
  const int error = copy_to_memory(path, &copy_);
  if (error == 0) handle_ = dlopen(unused_path_of(copy_));
  if (handle_) return true;
  *reason = error == 0 ? dlerror() : strerror(error);
  unload();
  errno = error == 0 ? ENOEXEC : error;
  return false;
}

bool PrivateModule::unload() {
  const bool unloaded = !handle_ || dlclose(std::exchange(handle_, nullptr)) == 0;
  if (copy_ >= 0) close(std::exchange(copy_, -1));
  return unloaded;
}

void* PrivateModule::symbol(const char* name) const { return dlsym(handle_, name); }

}  // namespace QOL_OS
