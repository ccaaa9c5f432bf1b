// The system's service manager, systemd.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace QOL_OS {

// Tells the manager that started this process "READY=1" or the like. False when there is none,
// or it doesn't listen.
bool notify_service_manager(std::string_view state);

// Whether it runs on this machine: in a container it seldom does.
bool is_service_manager_running();

// Runs systemctl, without a shell. Whether that succeeded.
bool systemctl(std::vector<std::string> arguments);

}  // namespace QOL_OS
