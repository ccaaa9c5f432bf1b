#include "commlib/ksb/compiler/scope.h"

namespace ksbc {
namespace {

template <class Value>
std::vector<std::string> names_of(const std::map<std::string, Value>& known) {
  std::vector<std::string> names;
  for (const auto& [name, value] : known) names.push_back(name);
  return names;
}

}  // namespace

Scope::Scope(File& file, std::vector<std::string>& faults) {
  std::set<const File*> seen;
  learn(file, seen, faults);
}

void Scope::learn(File& file, std::set<const File*>& seen, std::vector<std::string>& faults) {
  if (!seen.insert(&file).second) return;
  for (const auto& import : file.imports) learn(*import, seen, faults);
  constants_.insert(file.constants.begin(), file.constants.end());
  for (const auto& shared : file.shared_fields) {
    declarations_.emplace(shared->name, shared.get());
  }
  for (const auto& declared : file.declarations) {
    const auto [other, is_new] = declarations_.emplace(declared->name, declared.get());
    if (is_new) continue;
    const Place& place = other->second->place;
    faults.push_back(Fault(declared->place, quoted(declared->name) + " is declared already at " +
                                                place.file + ":" + std::to_string(place.line))
                         .what());
  }
}

Declaration& Scope::type(const std::string& name, const Place& place) const {
  const auto found = declarations_.find(name);
  if (found != declarations_.end()) return *found->second;
  std::vector<std::string> names = names_of(declarations_);
  for (const char* number : {"u8", "u16", "u32", "u64", "i8", "i16", "i32", "i64", "text"}) {
    names.push_back(number);
  }
  throw Fault(place, "there is no type " + quoted(name) + "." + did_you_mean(name, names));
}

void Scope::resolve(Amount& size, const Place& place) const {
  if (!std::isdigit(static_cast<unsigned char>(size.written[0]))) {
    const auto constant = constants_.find(size.written);
    if (constant == constants_.end()) {
      throw Fault(place, "there is no constant " + quoted(size.written) + "." +
                             did_you_mean(size.written, names_of(constants_)));
    }
    size.value = constant->second;
  }
  if (size.value == 0 || size.value > UINT32_MAX) {
    throw Fault(place, "a size must be from 1 to 4294967295");
  }
}

}  // namespace ksbc
