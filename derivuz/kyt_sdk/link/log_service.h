// The backend's log service gets copies of the library's log lines and of its bills.
#pragma once

namespace kyt_sdk_impl {

// From now on, lines are sent to the log service (base/log/log_shipping.h). May be called again.
void ship_lines_to_log_service();

}  // namespace kyt_sdk_impl
