// The names of the log levels, as log lines and configuration files show them.
#pragma once

#include <string_view>

namespace QOL_LIB {

// Returns "ERROR" for kLogError, and an empty text for a number that is no level.
std::string_view log_level_name(int level);

// Takes upper and lower case letters. Returns kLogDebug for a text that names no level, also for
// "OFF".
int log_level_from_string(std::string_view name);

}  // namespace QOL_LIB
