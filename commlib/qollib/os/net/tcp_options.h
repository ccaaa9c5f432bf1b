// How a TCP connection behaves, and how far it is. Each setting gives 0, or -1 with errno.
#pragma once

#include <cstddef>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// Sends small data without waiting for more to come.
int send_small_data_at_once(int handle);

// Breaks the connection, also one that is still to be made, once the peer's host has kept
// silent for so long. The system would otherwise wait for a quarter of an hour for an answer
// and, while nothing is sent, for ever.
int break_after_silence(int handle, const QOL_Time_Value& silence);

// How much of what was sent the peer's host has not confirmed yet. It is lost when the process
// ends with something unread: the system then resets the connection.
size_t bytes_not_received(int handle);

}  // namespace QOL_OS
