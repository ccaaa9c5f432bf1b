// Settings of a TCP connection, and what is known of its peer. Each setting returns 0, or -1 with
// errno.
#pragma once

#include <cstddef>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// Sends small data without waiting for more to come.
int send_small_data_at_once(int handle);

// Breaks the connection once the peer's host has been silent for the time `silence`, also while the
// connection is being made. Without this, the system would wait for an answer for a quarter of an
// hour and, while nothing is sent, for ever.
int break_after_silence(int handle, const QOL_Time_Value& silence);

// Whether the peer has closed its side of the connection, or the connection is broken. There may
// still be something to read. This is false if the game has closed the handle by mistake: only a
// try to send finds that out.
bool has_hung_up(int handle);

// Returns how many of the sent bytes the peer's host has not confirmed yet. They are lost if this
// process ends before it has read all that it has received: the system then resets the connection.
size_t bytes_not_received(int handle);

}  // namespace QOL_OS
