// Completes the declarations of a file: looks up their types and the fields that they refer to,
// lays them out in memory, and reports what can't work.
#pragma once

#include <string>
#include <vector>

#include "commlib/ksb/compiler/declaration.h"

namespace ksbc {

// The files that `file` imports must have been checked before. Adds what is wrong to `faults`.
void check(File& file, std::vector<std::string>& faults);

}  // namespace ksbc
