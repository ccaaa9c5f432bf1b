// Unpacks a zip archive that has come from elsewhere.
//
//   const QOL_LIB::Unzipped outcome = QOL_LIB::unzip("cfg/words.zip", "cfg/");
//   if (!outcome.whole) ...
//
// Each file is installed by itself (file_installer.h); the one that it replaces stays as NAME.bak.
// A bad entry doesn't keep the good ones out. Nothing is written outside the folder, and nothing
// becomes a link. The caller holds the folder's lock.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "commlib/qollib/install/file_installer.h"

namespace QOL_LIB {

struct Unzipped {
  struct Entry {
    std::string name;
    InstallResult result;  // kWrongId for one that is refused or corrupt
  };

  bool whole = false;          // the archive was read to its end, and every entry is in place
  std::vector<Entry> entries;  // a bad one without a name stands for all that can't be read

  // Whether another try would end the same: it is whole, or only bad by itself. Else room, memory
  // or a right was missing, or the process ends.
  bool is_final() const;
};

// Entries may name inner folders, with either separator. Refused are those that are absolute, have
// a ".." or a control character, are too long, or are the `reserved` file of the folder.
Unzipped unzip(std::string_view archive, std::string_view folder, std::string_view reserved = {});

}  // namespace QOL_LIB
