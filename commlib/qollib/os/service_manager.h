// The system's service manager, systemd.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace QOL_OS {

// Sends a state such as "READY=1" to the manager that started this process. Returns false if no
// manager did, or if it doesn't listen.
bool notify_service_manager(std::string_view state);

// Returns whether systemd runs on this machine. In a container, it seldom does.
bool is_service_manager_running();

// Runs systemctl, without a shell. Returns whether that succeeded.
bool systemctl(std::vector<std::string> arguments);

}  // namespace QOL_OS
