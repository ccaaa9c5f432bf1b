/*
 * Writes and removes the unit file that lets systemd start a server. Whether a service exists is
 * judged by this file alone. Both operations work on the file first of all, and call systemctl
 * only if the file lies in the system's own folder and systemd is running.
 */
#include "commlib/comm/server/application/system_service.h"

#include <cerrno>
#include <cstdio>
#include <string_view>

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/file/file_replacement.h"
#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/service_manager.h"

namespace {

constexpr char kSystemUnits[] = "/etc/systemd/system";

std::string unit_folder() {
  const char* set = QOL_OS::getenv("SYSTEMD_UNIT_PATH");
  // Empty entries at the front are skipped: ":/a:/b" gives "/a". If the variable is unset or holds
  // only colons, the system's folder is used.
  std::string_view folders = set ? set : "";
  while (folders.starts_with(':')) folders.remove_prefix(1);
  return folders.empty() ? kSystemUnits : std::string(folders.substr(0, folders.find(':')));
}

std::string unit_of(const SystemService& service) { return service.name + ".service"; }
std::string path_of(const SystemService& service) { return unit_folder() + "/" + unit_of(service); }

bool is_managed() { return unit_folder() == kSystemUnits && QOL_OS::is_service_manager_running(); }

// Writes one word of a command so that systemd takes it as it stands. The characters in `expanded`
// are doubled: systemd replaces what follows a % in every word, and what follows a $ in every
// argument.
std::string quoted(std::string_view word, std::string_view expanded) {
  std::string text = "\"";
  for (const unsigned char c : word) {
    // Such characters would end the word or the line, so they are written as hex escapes: a line
    // feed becomes \x0a. The char is unsigned so that the bytes of UTF-8 text don't count as below
    // the space; they pass unchanged.
    if (c < ' ' || c == 0x7f || c == '"' || c == '\\') {
      // Backslash, x, two digits and the terminator.
      char escape[5];
      std::snprintf(escape, sizeof(escape), "\\x%02x", c);
      text += escape;
    } else {
      text.append(expanded.find(c) == expanded.npos ? 1 : 2, c);
    }
  }
  return text + '"';
}

std::string title_of(const SystemService& service) {
  std::string title = service.display_name.empty() ? service.name : service.display_name;
  if (!service.description.empty()) title += " - " + service.description;
  std::string line;
  // The title must stay on one line of the unit file. A line break would begin a new setting, and
  // a backslash at the end would join the next line, so both become spaces. A percent sign is
  // doubled: "50% off" becomes "50%% off".
  for (const unsigned char c : title) line.append(c == '%' ? 2 : 1, c < ' ' || c == '\\' ? ' ' : c);
  return line;
}

}  // namespace

bool SystemService::is_service_exist() const { return QOL_OS::access(path_of(*this), F_OK) == 0; }

int SystemService::install_service(const std::string& program,
                                   const std::vector<std::string>& arguments) const {
  if (is_service_exist()) {
    std::printf("install service fail. service %s already exist", application.c_str());
    return 0;
  }
  if (!QOL_OS::is_directory(unit_folder())) {
    std::printf("can't open service manager.\n");
    return -1;
  }

  std::string command = quoted(program, "%");
  // An argument "$5%" is written as "$$5%%", whereas in the program's path the dollar sign stays
  // single.
  for (const std::string& argument : arguments) command += " " + quoted(argument, "%$");
  QOL_OS::FileReplacement unit(path_of(*this), QOL_OS::FileReplacement::kAsPublicFile);
  // If the file can't be opened, only the writing is skipped. The outcome is decided by commit()
  // below.
  if (unit.stream()) {
    // systemd would stop a start that takes longer than 90 seconds, but the first download may take
    // ten minutes.
    std::fprintf(unit.stream(),
                 "[Unit]\nDescription=%s\n\n"
                 "[Service]\nType=notify\nTimeoutStartSec=infinity\nExecStart=%s\n",
                 title_of(*this).c_str(), command.c_str());
  }
  if (!unit.commit()) {
    std::printf("install service %s fail. err=%d\n", name.c_str(), errno);
    return -1;
  }
  // Only after the commit can systemd read the finished file. The result isn't looked at, since
  // the unit is installed either way.
  if (is_managed()) QOL_OS::systemctl({"daemon-reload"});
  std::printf("install service %s succ.\n", name.c_str());
  return 0;
}

int SystemService::uninstall_service() const {
  if (!is_service_exist()) {
    std::printf("uninstall fail. service %s is not exist.\n", name.c_str());
    return 0;
  }
  // The service is stopped while its unit still exists. If that fails, the file stays, and the
  // command can be repeated. The "--" keeps a name that begins with a dash from being read as an
  // option.
  if (is_managed() && !QOL_OS::systemctl({"stop", "--", unit_of(*this)})) {
    std::printf("can't open service %s\n", application.c_str());
    return -1;
  }
  if (QOL_OS::remove(path_of(*this)) != 0) {
    std::printf("uninstall service %s fail.\n", name.c_str());
    return -1;
  }
  // Makes systemd forget the unit, whose file is now gone.
  if (is_managed()) QOL_OS::systemctl({"daemon-reload"});
  std::printf("uninstall service %s succ.\n", name.c_str());
  return 0;
}
