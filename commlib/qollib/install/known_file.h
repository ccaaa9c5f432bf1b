// KnownFile remembers which file lay under a path when this process read it, and that file's id.
//
//   KnownFile<std::string> words = {path, QOL_OS::FileVersion::of(path), file_id(path)};
//   ...
//   if (words.id_now().empty()) ...  // missing, or replaced by another process: load it again
//
// A file that was replaced has to be loaded again, even if the new file has the same text: this
// process may have loaded another text that lay there in between.
//
// An archive that could not be unpacked doesn't lie in the folder, but is known as well: `path`
// then leads to the obstacle (unzip.h). Once the obstacle is gone or has changed, the archive is
// new.
#pragma once

#include <string>

#include "commlib/qollib/os/file/file_version.h"

namespace QOL_LIB {

template <class Id>
struct KnownFile {
  std::string path;
  // The version is taken before the id. So id_now() also notices a file that was replaced while its
  // id was computed.
  QOL_OS::FileVersion version;
  Id id{};

  // Returns the id, or an empty one if the path no longer leads to the same file.
  Id id_now() const { return version == QOL_OS::FileVersion::of(path) ? id : Id(); }
};

}  // namespace QOL_LIB
