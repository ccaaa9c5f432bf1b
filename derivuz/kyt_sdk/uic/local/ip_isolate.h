// "IP isolation" is an old name, and has nothing to do with network addresses: one text is checked
// several times, each time by the words of another topic. The topics are the local engines that the
// configuration lists. One of them gives the default result.
//
// If the list has more than one engine, isolation is active. It then also narrows two other checks:
// names, and single texts that the backend didn't judge, are checked only by the words of the
// engine that serves the older interfaces. Several texts at once, and texts that the backend has
// judged, are still checked by all words.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

// Returns the types of words for those two checks: all types, unless isolation is active and one of
// the engines serves the older interfaces.
WordTypes get_isolation_word_types();

// Checks the input's text for every topic. Returns 0, or the error codes of the checks that failed,
// joined by a bitwise or. `*result` then says that there was an error, and still holds what the
// other checks found. It points into the input.
int32_t check_ip_isolate(const UicEngineMgr& engine, const UicUserInputInfo& input,
                         UicIpIsolateResult* result);

// Does the same for an input that doesn't wait, and gives the verdict to its result handler.
// Returns 0, or -6 if a check or the handler failed.
int32_t answer_isolated_at_once(const UicEngineMgr& engine, const KytSdkUicInputInfo& input);

}  // namespace kyt_sdk_impl
