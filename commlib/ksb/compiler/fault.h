// What is wrong with a declaration, and where.
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

namespace ksbc {

struct Place {
  std::string file;
  int line = 0;
};

// Thrown where a declaration can't be read or checked any further. The compiler catches it, and
// goes on with the next field or declaration.
struct Fault : std::runtime_error {
  Fault(const Place& place, const std::string& message)
      : std::runtime_error(place.file + ":" + std::to_string(place.line) + ": " + message) {}
};

inline std::string quoted(const std::string& name) { return "'" + name + "'"; }

// Returns " Did you mean 'crc_'?" if `crc_` is the name closest to the written one, or an empty
// text if no name is close.
std::string did_you_mean(const std::string& written, const std::vector<std::string>& names);

}  // namespace ksbc
