// The backend's log service, which gets copies of the SDK's log lines and of its bills.
#pragma once

namespace kyt_sdk_impl {

// From now on, lines travel there; see log_shipping.h. May be repeated.
void ship_lines_to_log_service();

}  // namespace kyt_sdk_impl
