// KnownFile: a file as it lay there when this process took it, with its id.
//
//   KnownFile<std::string> words = {QOL_OS::FileVersion::of(path), file_id(path)};
//   ...
//   if (words.id_now(path).empty()) ...  // it is missing, or another process has replaced it
//
// What has replaced it is new, and means a reload. Also when that is the old text again: an earlier
// reload has taken whatever lay there then.
#pragma once

#include <string_view>

#include "commlib/qollib/os/file/file_version.h"

namespace QOL_LIB {

template <class Id>
struct KnownFile {
  QOL_OS::FileVersion version;  // taken first: what replaces the file while it is read has another
  Id id{};

  // An empty one unless it is still the same file.
  Id id_now(std::string_view path) const {
    return version == QOL_OS::FileVersion::of(path) ? id : Id();
  }
};

}  // namespace QOL_LIB
