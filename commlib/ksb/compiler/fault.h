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

// Thrown where going on makes no sense; whoever can go on with the next declaration catches it.
struct Fault : std::runtime_error {
  Fault(const Place& place, const std::string& message)
      : std::runtime_error(place.file + ":" + std::to_string(place.line) + ": " + message) {}
};

inline std::string quoted(const std::string& name) { return "'" + name + "'"; }

// " Did you mean 'crc_'?" when one of the names is close to the one written, else nothing.
std::string did_you_mean(const std::string& written, const std::vector<std::string>& names);

}  // namespace ksbc
