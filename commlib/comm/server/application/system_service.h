// SystemService: makes a server a unit of systemd, which an operator can then start by its name.
//
// The unit's file is written into /etc/systemd/system, and systemd is told to read it. If
// SYSTEMD_UNIT_PATH is set, the file is written into the first folder that this variable names, and
// systemd isn't told.
//
// install_service() and uninstall_service() print the outcome. They return the exit code: 0, also
// if there was nothing to do, or -1.
#pragma once

#include <string>
#include <vector>

struct SystemService {
  std::string name;         // of the unit, without ".service"
  std::string application;  // the program's name, which some messages show instead of the unit's
  std::string display_name;
  std::string description;

  bool is_service_exist() const;
  int install_service(const std::string& program, const std::vector<std::string>& arguments) const;
  int uninstall_service() const;
};
