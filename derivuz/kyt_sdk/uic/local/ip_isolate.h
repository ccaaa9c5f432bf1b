// IP isolation: one text is checked by the words of several topics, each for itself, as
// the configuration's list of local engines says. One of them is the default.
//
// Only with more than one engine is isolation active. Ordinary checks then look for the
// words of the engine that serves the older interfaces.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/callback_info.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/input_info.h"

namespace kyt_sdk_impl {

// The words that ordinary checks look for: all, unless isolation is active.
WordTypes get_isolation_word_types();

// Checks the input's text for every topic. 0, or why a check failed; `*result` then says so
// too, and holds what the others found. It refers to the input and the request id.
int32_t check_ip_isolate(const UicEngineMgr& engine, const KytSdkUicInputInfo& input,
                         const char* request_id, UicIpIsolateResult* result);

}  // namespace kyt_sdk_impl
