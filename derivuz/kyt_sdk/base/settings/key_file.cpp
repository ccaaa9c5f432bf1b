#include "derivuz/kyt_sdk/base/settings/key_file.h"

#include <algorithm>

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/text/byte_order_mark.h"
#include "derivuz/kyt_sdk/base/settings/shortage.h"

namespace kyt_sdk_impl {

std::string read_key(std::string_view name) {
  if (QOL_OS::access(kKeyFile, F_OK) != 0) return {};  // most games need none
  std::string content;
  if (QOL_OS::read_whole_file(kKeyFile, &content) != 0) {
    throw_if_shortage();
    return {};
  }
  QOL_LIB::drop_byte_order_mark(&content);
  for (std::string_view rest = content; !rest.empty();) {
    std::string_view line = rest.substr(0, rest.find('\n'));
    rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (line.starts_with(name) && line.substr(name.size()).starts_with(' ')) {
      return std::string(line.substr(name.size() + 1));
    }
  }
  return {};
}

}  // namespace kyt_sdk_impl
