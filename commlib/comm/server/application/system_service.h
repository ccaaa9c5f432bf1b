// SystemService: a server as a unit of systemd, which an operator then starts by its name.
//
// The unit lies in the first folder of SYSTEMD_UNIT_PATH, else in /etc/systemd/system; only of the
// latter is systemd told. Both operations print their outcome and give the exit code: 0, also
// when there is nothing to do, or -1.
#pragma once

#include <string>
#include <vector>

struct SystemService {
  std::string name;         // the unit's, without ".service"
  std::string application;  // the program's name, which two of the messages tell instead
  std::string display_name;
  std::string description;

  bool is_service_exist() const;
  int install_service(const std::string& program, const std::vector<std::string>& arguments) const;
  int uninstall_service() const;
};
