#include "derivuz/kyt_sdk/base/settings/extra_config.h"

#include <errno.h>
#include <string.h>

#include <fstream>
#include <map>
#include <memory>
#include <utility>

#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/text/byte_order_mark.h"
#include "commlib/qollib/thread/snapshot.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/shortage.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

constexpr char kPath[] = "C:\\kytsdk_extra_info.txt";

using Values = std::map<std::string, std::string, std::less<>>;

// These values are read for every packet of a player, so reading them takes no lock.
QOL_LIB::Snapshot<Values>& live_values() {
  static auto* const live = new QOL_LIB::Snapshot<Values>;
  return *live;
}

std::string trimmed(std::string_view text) {
  const size_t first = text.find_first_not_of(' ');
  if (first == text.npos) return "";
  return std::string(text.substr(first, text.find_last_not_of(' ') + 1 - first));
}

void add_line(const std::string& line, Values* values) {
  const size_t separator = line.find('=');
  if (separator == line.npos) {
    SDK_LOG(kLogError, "extra conf content error,no separator %s find, content str: %s", "=",
            line.c_str());
    return;
  }
  if (separator == 0 || separator + 1 == line.size()) {
    SDK_LOG(kLogError, "extra conf content error,invalid separator pos: %zu, content str: %s",
            separator, line.c_str());
    return;
  }
  const std::string key = trimmed(std::string_view(line).substr(0, separator));
  const std::string value = trimmed(std::string_view(line).substr(separator + 1));
  SDK_LOG(kLogDebug, "get key:%s, value:%s", key.c_str(), value.c_str());
  values->emplace(key, value);
}

}  // namespace

void load_extra_cfg() {
  if (QOL_OS::access(kPath, F_OK) != 0) {
    count(KytSdkStatId::kExtraFileMissing);
    live_values().replace(nullptr);  // an earlier start may have found one
    return;
  }
  count(KytSdkStatId::kExtraFileFound);
  std::ifstream file(QOL_OS::native_path(kPath));
  if (!file) {
    throw_if_shortage();
    SDK_LOG(kLogError, "open sdk extra cfg error, msg: %s", strerror(errno));
    count(KytSdkStatId::kExtraFileNotRead);
    return;
  }
  auto values = std::make_shared<Values>();
  for (std::string line; std::getline(file, line);) {
    QOL_LIB::drop_byte_order_mark(&line);
    if (line.ends_with('\r')) line.pop_back();
    add_line(line, values.get());
  }
  if (file.bad()) throw_if_shortage();
  live_values().replace(std::move(values));
}

std::string get_extra_cfg_value(std::string_view key) {
  const std::shared_ptr<const Values> values = QOL_LIB::read_snapshot<live_values>();
  if (!values) return "";
  const auto found = values->find(key);
  return found == values->end() ? "" : found->second;
}

}  // namespace kyt_sdk_impl::KytSdkFramework
