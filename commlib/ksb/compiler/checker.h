// Completes the declarations of a file: looks up their types and the fields that they refer to,
// lays them out in memory, and says what can't be.
#pragma once

#include <string>
#include <vector>

#include "commlib/ksb/compiler/declaration.h"

namespace ksbc {

// The imports must be complete already. Adds what is wrong to `faults`.
void check(File& file, std::vector<std::string>& faults);

}  // namespace ksbc
