// How a TCP connection behaves. Each call is 0, or -1 with errno.
#pragma once

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// Sends small data without waiting for more to come.
int send_small_data_at_once(int handle);

// Breaks the connection, also one that is still to be made, once the peer's host has kept
// silent for so long. The system would otherwise wait for a quarter of an hour for an answer
// and, while nothing is sent, for ever.
int break_after_silence(int handle, const QOL_Time_Value& silence);

}  // namespace QOL_OS
