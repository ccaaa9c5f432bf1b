#include "commlib/ksb/runtime/xml/file_text.h"

#include <cstdio>
#include <memory>
#include <new>
#include <utility>

#include "commlib/ksb/runtime/result.h"
#include "commlib/qollib/os/file/drive_root.h"

int32_t ksb_load_file(char** text, const char* path) try {
  *text = nullptr;
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(
      std::fopen(QOL_OS::native_path(path).c_str(), "rbe"), std::fclose);
  if (!file) return ksb::kCannotRead;
  // A folder opens like a file, but nothing can be read from it.
  if (std::fgetc(file.get()) == EOF && std::ferror(file.get())) return ksb::kCannotRead;

  std::fseek(file.get(), 0, SEEK_END);
  const long size = std::ftell(file.get());
  std::rewind(file.get());
  if (size < 0) return ksb::kShortFile;
  *text = new (std::nothrow) char[size + 1];
  if (!*text) return ksb::kOutOfMemory;
  const size_t length = std::fread(*text, 1, size, file.get());
  (*text)[length] = '\0';
  return length == static_cast<size_t>(size) ? ksb::kOk : ksb::kShortFile;
} catch (const std::bad_alloc&) {  // even a path takes memory
  return ksb::kOutOfMemory;
}

void ksb_free_file_text(char** text) { delete[] std::exchange(*text, nullptr); }
