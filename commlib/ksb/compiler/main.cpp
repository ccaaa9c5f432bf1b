// ksbc ROOT OUTPUT FILE: compiles the declarations in ROOT/FILE into OUTPUT/FILE.h, FILE.cpp and
// FILE_test.cpp. FILE.d tells the build system when to compile them again.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "commlib/ksb/compiler/loader.h"
#include "commlib/ksb/compiler/writers.h"

namespace {

namespace fs = std::filesystem;

// Leaves a file alone that has this content already: if it looked new, the build would compile
// everything that includes it.
void write_if_changed(const fs::path& path, const std::string& content) {
  std::ostringstream old;
  if (std::ifstream stream{path}) old << stream.rdbuf();
  if (fs::exists(path) && old.str() == content) return;
  fs::create_directories(path.parent_path());
  std::ofstream stream(path);
  stream << content;
  if (!stream.flush()) throw std::runtime_error(path.string() + " can't be written");
}

// Returns the build system's rule for `target`: it depends on the file and all that it imports.
std::string dependencies(const fs::path& root, const std::string& target,
                         const ksbc::Loader& loader) {
  std::string line = target + ":";
  for (const std::string& path : loader.paths()) line += " " + (root / path).string();
  return line + "\n";
}

int compile(const fs::path& root, const fs::path& output, const std::string& path) {
  ksbc::Loader loader(root);
  const auto file = loader.load(path);
  for (const std::string& fault : loader.faults()) std::cerr << fault << '\n';
  if (!loader.faults().empty()) return 1;

  const std::string target = (output / path).string();
  write_if_changed(target + ".h", ksbc::write_header(*file));
  write_if_changed(target + ".cpp", ksbc::write_tables(*file));
  write_if_changed(target + "_test.cpp", ksbc::write_tests(*file));
  write_if_changed(target + ".d", dependencies(root, target + ".h", loader));
  return 0;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 4) {
    std::cerr << "usage: ksbc ROOT OUTPUT FILE\n";
    return 2;
  }
  try {
    return compile(argv[1], argv[2], argv[3]);
  } catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
  }
}
