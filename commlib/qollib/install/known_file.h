// KnownFile remembers which file lay under a path when this process read it, and that file's id.
//
//   KnownFile<std::string> words = {path, QOL_OS::FileVersion::of(path), file_id(path)};
//   ...
//   if (words.id_now().empty()) ...  // missing, or replaced by another process: load it again
//
// A file that was replaced has to be loaded again, even if the new file has the same text: this
// process may have loaded another text that lay there in between.
//
// An archive that finds something in its way doesn't lie in the folder, but is known as well: see
// blocked().
#pragma once

#include <optional>
#include <string>
#include <utility>

#include "commlib/qollib/os/file/file_version.h"
#include "commlib/qollib/os/time/clock.h"

namespace QOL_LIB {

template <class Id>
struct KnownFile {
  std::string path;
  // The version is taken before the id. So id_now() also notices a file that was replaced while its
  // id was computed.
  QOL_OS::FileVersion version;
  Id id{};
  std::optional<QOL_Time_Value> forgotten_at = {};  // uptime

  // An archive that can't be unpacked because of this obstacle (unzip.h). It is new again once the
  // obstacle is gone or has changed, and after ten minutes in any case: an obstacle, such as a
  // disk's passing error, may go without a trace, and there may be a second one.
  static KnownFile blocked(const std::string& obstacle, Id id) {
    constexpr QOL_Time_Value kNextTry(600);
    return {obstacle, QOL_OS::FileVersion::of(obstacle), std::move(id),
            QOL_OS::get_uptime() + kNextTry};
  }

  // Returns the id. It is empty once the path leads to another file, or the time is up.
  Id id_now() const {
    if (forgotten_at && QOL_OS::get_uptime() >= *forgotten_at) return Id();
    return version == QOL_OS::FileVersion::of(path) ? id : Id();
  }
};

}  // namespace QOL_LIB
