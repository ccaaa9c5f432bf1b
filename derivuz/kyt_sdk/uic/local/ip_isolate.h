// IP isolation: one text is checked by the words of several topics, each for itself, as
// the configuration's list of local engines says. One of them is the default.
//
// Only with more than one engine is isolation active. Ordinary checks then look for the
// words of the engine that serves the older interfaces.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

// The words that ordinary checks look for: all, unless isolation is active.
WordTypes get_isolation_word_types();

// Checks the input's text for every topic. 0, or why a check failed; `*result` then says so
// too, and holds what the others found. It refers to the input.
int32_t check_ip_isolate(const UicEngineMgr& engine, const UicUserInputInfo& input,
                         UicIpIsolateResult* result);

// The same for an input that doesn't wait: its result handler gets the verdict. 0, or -6 when the
// check or the handler failed.
int32_t answer_isolated_at_once(const UicEngineMgr& engine, const KytSdkUicInputInfo& input);

}  // namespace kyt_sdk_impl
