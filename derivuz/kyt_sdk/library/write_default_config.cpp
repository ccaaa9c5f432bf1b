// write_default_config FILE: writes kyt_sdk_conf.xml with every setting at its default. The build
// runs it, so the file that is installed always says what the library does.
#include <cstdio>
#include <fstream>
#include <memory>
#include <string>

#include "derivuz/kyt_sdk/config/kyt_sdk_conf.ksb.h"

int main(int count, char** arguments) {
  if (count != 2) {
    fprintf(stderr, "usage: %s FILE\n", arguments[0]);
    return 2;
  }
  const auto config = std::make_unique<Config>();
  config->construct();
  std::string xml(1 << 20, '\0');
  size_t length = 0;
  const int32_t result = config->save_to_buffer(xml.data(), xml.size(), &length);
  xml.resize(length);

  // The first line of a saved record says that the file is GBK. Editors would believe it, but the
  // comments in this file are UTF-8.
  std::ofstream file(arguments[1]);
  file << R"(<?xml version="1.0" encoding="UTF-8" standalone="yes" ?>)" << '\n'
       << xml.substr(xml.find('\n') + 1);
  if (result == 0 && file.flush()) return 0;
  fprintf(stderr, "%s can't be written\n", arguments[1]);
  return 1;
}
