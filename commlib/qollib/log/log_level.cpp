/*
 * Turns level numbers into names and back by one table, where each name stands at the index of its
 * level.
 */
#include "commlib/qollib/log/log_level.h"

#include "commlib/qollib/log.h"
#include "commlib/qollib/text/text.h"

namespace QOL_LIB {
namespace {

constexpr std::string_view kNames[] = {"", "TRACE", "DEBUG", "INFO", "ERROR", "ALERT", "FATAL"};

}  // namespace

std::string_view log_level_name(int level) {
  return level >= kLogTrace && level <= kLogFatal ? kNames[level] : "";
}

int log_level_from_string(std::string_view name) {
  for (int level = kLogTrace; level <= kLogFatal; ++level) {
    // Without the comparison of sizes, an empty text would match "TRACE".
    if (name.size() == kNames[level].size() &&
        strncasecmp(name.data(), kNames[level].data(), name.size()) == 0) {
      return level;
    }
  }
  return kLogDebug;
}

}  // namespace QOL_LIB
