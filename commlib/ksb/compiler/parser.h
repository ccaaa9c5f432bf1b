// Reads the declarations of a .ksb file. The checker then finds out whether they make sense.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "commlib/ksb/compiler/declaration.h"

namespace ksbc {

struct Parsed {
  std::vector<std::string> imports;  // paths from the project's root
  std::vector<Place> import_places;
  std::vector<Constant> constants;
  std::vector<std::unique_ptr<Declaration>> declarations;
};

// Adds what is wrong to `faults` and goes on with the next declaration.
Parsed parse(const std::string& file, std::string_view content, std::vector<std::string>& faults);

}  // namespace ksbc
