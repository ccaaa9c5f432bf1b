// How the library's own code logs.
//
//   SDK_LOG(kLogInfo, "init start, game_id=%u", game_id);
//   SDK_LOG_PLAYER(kLogDebug, account, "received buf len: %zu", length);
//
// write the text behind the qualified name of the function; the second one also tells who the
// player is. The _LIMITED forms write their line at most once in five seconds, and then also say
// for how many seconds they were silent. Use them for errors that a peer or a player can cause.
// None of these macros throws.
//
// Each line may also be sent to the backend's log service. The code that sends lines opens a
// LocalLogScope. Otherwise a line about a failed send would itself be sent, fail, and cause the
// next line, without end.
#pragma once

#include <cstdint>
#include <source_location>
#include <string_view>

#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/qollib/log.h"

namespace kyt_sdk_impl {

using QOL_LIB::kLogAlert;
using QOL_LIB::kLogDebug;
using QOL_LIB::kLogError;
using QOL_LIB::kLogFatal;
using QOL_LIB::kLogInfo;
using QOL_LIB::kLogTrace;

// Writes a line to the local log and, when that is switched on, to the backend.
void kyt_sdk_log_msg(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));

// Writes a line to the local log only.
void kyt_sdk_log_msg_local(int level, const char* format, ...)
    __attribute__((format(printf, 2, 3)));

// As long as an object of this class lives, the lines of its thread stay in the local log.
class LocalLogScope {
 public:
  LocalLogScope() { ++depth(); }
  ~LocalLogScope() { --depth(); }
  LocalLogScope(const LocalLogScope&) = delete;
  LocalLogScope& operator=(const LocalLogScope&) = delete;

  static bool active() { return depth() > 0; }

 private:
  static int& depth();
};

// A function's qualified name. For a function in an unnamed namespace it has two parts: what stands
// before that namespace, and what stands behind it.
struct FunctionName {
  std::string_view scope, name;
};

// Takes "kyt_sdk_impl::KytSdkFramework::init" out of the signature
// "int kyt_sdk_impl::KytSdkFramework::init(char)". If the class is a template with several
// parameters, only the end of its name is left: use SDK_LOG_AS there.
constexpr FunctionName function_name(std::string_view signature) {
  constexpr std::string_view kUnnamed = "{anonymous}::";
  std::string_view head = signature.substr(0, signature.find('('));
  // A lambda in a template has the signature "get<List<A>, B>(int)::<lambda()>", from which
  // "get<List<A>, B>" is left by now. This loop removes the "<List<A>, B>".
  for (int open = 0; head.ends_with('>') || (open > 0 && !head.empty()); head.remove_suffix(1)) {
    open += (head.back() == '>') - (head.back() == '<');
  }
  head.remove_prefix(head.rfind(' ') + 1);
  const size_t unnamed = head.find(kUnnamed);
  if (unnamed == head.npos) return {"", head};
  return {head.substr(0, unnamed), head.substr(unnamed + kUnnamed.size())};
}

// Lets the log lines of a helper name the function that calls the helper. A lambda counts as the
// function around it.
//
//   int32_t keep(const Table* table, const char* function = calling_function()) {
//     if (!table) SDK_LOG_AS(kLogError, function, "fail to init");
#ifdef __cpp_lib_source_location
constexpr const char* calling_function(
    std::source_location place = std::source_location::current()) {
  return place.function_name();
}
#else  // clang 14, which builds the fuzzers on Debian 12
constexpr const char* calling_function(const char* name = __builtin_FUNCTION()) { return name; }
#endif

}  // namespace kyt_sdk_impl

#define SDK_LOG(level, text, ...)                               \
  SDK_LOG_IF_ENABLED_(level, "[" SDK_FUNCTION_FORMAT "] " text, \
                      SDK_FUNCTION __VA_OPT__(, ) __VA_ARGS__)

#define SDK_LOG_LIMITED(level, text, ...)                        \
  SDK_LOG_IF_ADMITTED_(level, "[" SDK_FUNCTION_FORMAT "] " text, \
                       SDK_FUNCTION __VA_OPT__(, ) __VA_ARGS__)

// These two name another function than the one that they stand in. `function` is its name or its
// signature.
#define SDK_LOG_AS(level, function, text, ...)                  \
  SDK_LOG_IF_ENABLED_(level, "[" SDK_FUNCTION_FORMAT "] " text, \
                      SDK_NAME_OF_(function) __VA_OPT__(, ) __VA_ARGS__)

#define SDK_LOG_AS_LIMITED(level, function, text, ...)           \
  SDK_LOG_IF_ADMITTED_(level, "[" SDK_FUNCTION_FORMAT "] " text, \
                       SDK_NAME_OF_(function) __VA_OPT__(, ) __VA_ARGS__)

// Writes a line without a function's name in front.
#define SDK_LOG_BARE_LIMITED(level, text, ...) \
  SDK_LOG_IF_ADMITTED_(level, text __VA_OPT__(, ) __VA_ARGS__)

// `account` is an AccountRecord.
#define SDK_LOG_PLAYER(level, account, text, ...)       \
  SDK_LOG_IF_ENABLED_(level, SDK_LOG_PLAYER_HEAD_ text, \
                      SDK_LOG_PLAYER_(account) __VA_OPT__(, ) __VA_ARGS__)

#define SDK_LOG_PLAYER_LIMITED(level, account, text, ...) \
  SDK_LOG_IF_ADMITTED_(level, SDK_LOG_PLAYER_HEAD_ text,  \
                       SDK_LOG_PLAYER_(account) __VA_OPT__(, ) __VA_ARGS__)

// Turns a string_view into the two arguments that "%.*s" takes.
#define TEXT_ARGUMENTS(view) static_cast<int>((view).size()), (view).data()

// For lines of another form, which also name their function: SDK_FUNCTION_FORMAT goes into the
// format text, and SDK_FUNCTION stands for the arguments that belong to it.
#define SDK_FUNCTION_FORMAT "%.*s%.*s"
#define SDK_FUNCTION SDK_NAME_OF_(__PRETTY_FUNCTION__)

#define SDK_NAME_OF_(function)                                 \
  TEXT_ARGUMENTS(kyt_sdk_impl::function_name(function).scope), \
      TEXT_ARGUMENTS(kyt_sdk_impl::function_name(function).name)

#define SDK_LOG_PLAYER_HEAD_ \
  "[" SDK_FUNCTION_FORMAT ":%d], account[%.65s]account_type[%u]gameid[%u]platid[%u]worldid[%u], "

#define SDK_LOG_PLAYER_(account)                                                               \
  SDK_FUNCTION, __LINE__, (account).account_id_.account_, (account).account_id_.account_type_, \
      (account).game_id_, (account).plat_id_, (account).world_id_

#define SDK_LOG_IF_ENABLED_(level, ...) \
  QOL_LOG_STATEMENTS(level, kyt_sdk_impl::kyt_sdk_log_msg(level, __VA_ARGS__))

#define SDK_LOG_IF_ADMITTED_(level, ...)                                                      \
  QOL_LOG_THROTTLED(kyt_sdk_impl::kyt_sdk_log_msg, "last %u second, more error is not print", \
                    level, __VA_ARGS__)
