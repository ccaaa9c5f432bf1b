// KnownFile remembers which file lay under a path when this process read it, and that file's id.
//
//   KnownFile<std::string> words = {QOL_OS::FileVersion::of(path), file_id(path)};
//   ...
//   if (words.id_now(path).empty()) ...  // missing, or replaced by another process: load it again
//
// A file that was replaced has to be loaded again, even if the new file has the same text. Another
// text may have lain there for a moment, and this process may have reloaded all its files just
// then.
#pragma once

#include <string_view>

#include "commlib/qollib/os/file/file_version.h"

namespace QOL_LIB {

template <class Id>
struct KnownFile {
  // The version is taken before the id. So id_now() also notices a file that was replaced while its
  // id was computed.
  QOL_OS::FileVersion version;
  Id id{};

  // Returns the id, or an empty one if the path no longer leads to the same file.
  Id id_now(std::string_view path) const {
    return version == QOL_OS::FileVersion::of(path) ? id : Id();
  }
};

}  // namespace QOL_LIB
