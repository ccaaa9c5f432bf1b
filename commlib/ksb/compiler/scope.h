// The names that a file's declarations may use: its own, and those of the files that it imports.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "commlib/ksb/compiler/declaration.h"

namespace ksbc {

class Scope {
 public:
  // Adds names that are declared twice to `faults`.
  Scope(File& file, std::vector<std::string>& faults);

  // Returns the type of that name, or throws a Fault if there is none.
  Declaration& type(const std::string& name, const Place& place) const;

  // Looks up the value if the size is given as the name of a constant. Throws a Fault if there is
  // no such constant, or if its value can't be a size.
  void resolve(Amount& size, const Place& place) const;

 private:
  void learn(File& file, std::set<const File*>& seen, std::vector<std::string>& faults);

  std::map<std::string, Place> places_;
  std::map<std::string, Declaration*> declarations_;
  std::map<std::string, uint64_t> constants_;
};

}  // namespace ksbc
