// write_default_config FILE: writes kyt_sdk_conf.xml with every setting at its default. The build
// runs it, so the file that is installed always says what the library does.
#include <cstdio>
#include <memory>

#include "derivuz/kyt_sdk/config/kyt_sdk_conf.ksb.h"

int main(int count, char** arguments) {
  if (count != 2) {
    fprintf(stderr, "usage: %s FILE\n", arguments[0]);
    return 2;
  }
  const auto config = std::make_unique<Config>();
  config->construct();
  const int32_t result = config->save_to_file(arguments[1]);
  if (result != 0) fprintf(stderr, "%s can't be written: %d\n", arguments[1], result);
  return result == 0 ? 0 : 1;
}
