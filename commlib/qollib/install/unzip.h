// Unpacks a zip archive that has come from elsewhere.
//
//   const QOL_LIB::Unzipped outcome = QOL_LIB::unzip("cfg/words.zip", "cfg/");
//   if (!outcome.whole) ...
//
// Each entry is installed as a file of its own (file_installer.h), and the file that it replaces
// stays as NAME.bak. Good entries are installed although others are bad. No entry is written
// outside the folder or becomes a link. The caller must hold the folder's lock.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "commlib/qollib/install/file_installer.h"

namespace QOL_LIB {

struct Unzipped {
  struct Entry {
    std::string name;
    InstallResult result;  // kWrongId for an entry that is refused or corrupt
    int error;             // the errno of any other failure
  };

  bool whole = false;          // the archive was read to its end, and every entry is in place
  bool interrupted = false;    // the thread was interrupted meanwhile (interruption.h)
  std::vector<Entry> entries;  // an entry without a name stands for the rest, which can't be read

  // The path of what lies in the archive's way, or an empty text. This may be a file where the
  // archive has a folder, for example, or a folder in which this process may not write. Another try
  // makes no sense as long as that is so.
  std::string obstacle;

  // Whether room, memory or descriptors ran out, or the thread was interrupted. Then there is no
  // obstacle.
  bool ran_short() const;

  // Returns whether another try would end the same for ever: every entry is in place, or the
  // archive itself is to blame.
  bool is_final() const { return !ran_short() && obstacle.empty(); }
};

// Entries may lie in inner folders, with either separator in their names. An entry is refused if
// its name is absolute, has a ".." or a control character, or is too long. So is the `reserved`
// file of the folder, which no archive may replace.
Unzipped unzip(std::string_view archive, std::string_view folder, std::string_view reserved = {});

}  // namespace QOL_LIB
