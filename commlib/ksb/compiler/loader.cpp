/*
 * Loads a file and, before checking it, the files that it imports, because the check needs them
 * complete. Each file is read once, and later imports share the result. The faults of all files
 * gather in one list.
 */
#include "commlib/ksb/compiler/loader.h"

#include <fstream>
#include <sstream>

#include "commlib/ksb/compiler/checker.h"
#include "commlib/ksb/compiler/parser.h"

namespace ksbc {

std::shared_ptr<File> Loader::load(const std::string& path, const Place& from) {
  const auto known = files_.find(path);
  if (known != files_.end()) {
    if (!known->second) faults_.push_back(Fault(from, quoted(path) + " imports itself").what());
    return known->second;
  }

  std::ifstream stream(root_ / path);
  if (!stream) {
    const Place place = from.line ? from : Place{path, 1};
    faults_.push_back(Fault(place, quoted(path) + " can't be read").what());
    return nullptr;
  }
  std::ostringstream content;
  content << stream.rdbuf();

  // The null entry marks a file that is still being loaded. It must be set before the imports are
  // followed, or files that import each other would recurse without end.
  files_[path] = nullptr;
  Parsed parsed = parse(path, content.str(), faults_);
  auto file = std::make_shared<File>();
  file->path = path;
  file->constants = std::move(parsed.constants);
  file->declarations = std::move(parsed.declarations);
  for (size_t i = 0; i < parsed.imports.size(); ++i) {
    if (auto import = load(parsed.imports[i], parsed.import_places[i])) {
      file->imports.push_back(std::move(import));
    }
  }
  // After a fault, nothing is checked: a name that the faulty file failed to declare would be
  // reported again wherever it is used.
  if (faults_.empty()) check(*file, faults_);
  return files_[path] = file;
}

std::vector<std::string> Loader::paths() const {
  std::vector<std::string> paths;
  for (const auto& [path, file] : files_) paths.push_back(path);
  return paths;
}

}  // namespace ksbc
