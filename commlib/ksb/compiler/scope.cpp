/*
 * Gathers the names of a file and of all that it imports, then looks up types and constants among
 * them. The constructor has learn() walk through the imports before the file itself, which fills
 * one map for each lookup and places_, which reveals names declared twice. type() and resolve()
 * only read these maps, and throw a Fault if a name is unknown. The declarations are held as plain
 * pointers, so the files must outlive the scope.
 */
#include "commlib/ksb/compiler/scope.h"

namespace ksbc {
namespace {

template <class Value>
std::vector<std::string> names_of(const std::map<std::string, Value>& known) {
  std::vector<std::string> names;
  for (const auto& [name, value] : known) names.push_back(name);
  return names;
}

// Returns our name for a type that other languages call `name`, else the name itself.
std::string usual_name(const std::string& name) {
  static const std::map<std::string, std::string> known = {
      {"byte", "u8"},    {"bool", "u8"}, {"uint8", "u8"},    {"uint16", "u16"}, {"uint32", "u32"},
      {"uint64", "u64"}, {"char", "i8"}, {"int8", "i8"},     {"int16", "i16"},  {"int32", "i32"},
      {"int64", "i64"},  {"int", "i32"}, {"string", "text"},
  };
  // "uint32_t" is looked up as "uint32" and gives "u32". A name that isn't found, such as
  // "size_t", comes back with its ending.
  const auto found = known.find(name.ends_with("_t") ? name.substr(0, name.size() - 2) : name);
  return found == known.end() ? name : found->second;
}

}  // namespace

Scope::Scope(File& file, std::vector<std::string>& faults) {
  std::set<const File*> seen;
  learn(file, seen, faults);
}

void Scope::learn(File& file, std::set<const File*>& seen, std::vector<std::string>& faults) {
  // A file may be imported along several routes. Learning it again would report each of its names
  // as declared twice.
  if (!seen.insert(&file).second) return;
  for (const auto& import : file.imports) learn(*import, seen, faults);
  const auto add = [&](auto& known, const std::string& name, const Place& place, auto value) {
    known.emplace(name, value);
    // Constants and types share places_, so a constant can't have the name of a record either. The
    // earlier place stays.
    const auto [other, is_new] = places_.emplace(name, place);
    if (is_new) return;
    faults.push_back(Fault(place, quoted(name) + " is declared already at " + other->second.file +
                                      ":" + std::to_string(other->second.line))
                         .what());
  };
  for (const auto& [place, name, value] : file.constants) add(constants_, name, place, value);
  for (const auto* declarations : {&file.shared_fields, &file.declarations}) {
    for (const auto& declared : *declarations)
      add(declarations_, declared->name, declared->place, declared.get());
  }
}

Declaration& Scope::type(const std::string& name, const Place& place) const {
  const auto found = declarations_.find(name);
  if (found != declarations_.end()) return *found->second;
  std::vector<std::string> names = names_of(declarations_);
  // Built-in types aren't in declarations_, but belong among the suggestions.
  for (const char* number : {"u8", "u16", "u32", "u64", "i8", "i16", "i32", "i64", "text"}) {
    names.push_back(number);
  }
  throw Fault(place,
              "there is no type " + quoted(name) + "." + did_you_mean(usual_name(name), names));
}

void Scope::resolve(Amount& size, const Place& place) const {
  // A size written as a number already has its value from the parser.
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
