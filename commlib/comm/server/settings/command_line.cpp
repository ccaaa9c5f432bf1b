#include "commlib/comm/server/settings/command_line.h"

#include <charconv>
#include <cinttypes>
#include <cstring>
#include <filesystem>
#include <limits>

#include "commlib/comm/version.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/server/option_parser.h"
#include "commlib/qollib/text/text.h"

namespace {

constexpr char kOptions[] = "umvndzhpsxcDi:I:P:t:r:a:j:y:g:A:";

// The server changes to this folder later. From then on, a relative path would mean another place.
std::string absolute_folder(const char* argument) {
  std::error_code error;
  const auto path = std::filesystem::path(QOL_OS::getcwd()) / QOL_OS::native_path(argument);
  std::string folder = std::filesystem::weakly_canonical(path, error);
  if (error) folder = path;
  while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
  return folder;
}

// A number that is too large is refused. If it were cut to fit, it would mean another service or
// port. An empty text, as from a script's unset variable, is 0. White space around a number doesn't
// count, such as the CR of a script that was written on Windows.
template <class Number>
Number number_in(CommandLine& line, int option, const char* argument) {
  constexpr uint64_t kLargest = std::numeric_limits<Number>::max();
  std::string text(argument);
  const char* const digits = QOL_LIB::trim(text.data());
  const char* const end = digits + strlen(digits);
  Number number = 0;
  if (digits != end && std::from_chars(digits, end, number) != std::from_chars_result{end, {}}) {
    QOL_LOG(QOL_LIB::kLogError,
            "[TAG:][framework] -%c takes a number from 0 to %" PRIu64 ", not %s", option, kLargest,
            argument);
    line.numbers_fit = false;
  }
  return number;
}

// Returns false for an option that is not the framework's.
bool take_option(CommandLine& line, int option, const char* argument) {
  // clang-format off
  switch (option) {
    case 'h': line.show_usage = true; break;
    case 'v': line.show_version = true; break;
    case 'x': line.merge_only = true; break;
    case 'm': line.install = true; break;
    case 'u': line.uninstall = true; break;
    case 'd': line.run_as_service = true; break;
    case 's': line.multi_instance = true; break;
    case 'n': line.reset_bus = true; break;
    case 'z': line.z_switch = true; break;
    case 'D': line.deploys_by_game = true; break;
    case 't': line.service.services_type_ = number_in<uint16_t>(line, option, argument); break;
    case 'i': line.service_index = number_in<uint64_t>(line, option, argument); break;
    case 'P': line.listen_port = number_in<uint16_t>(line, option, argument); break;
    case 'g': line.deploy_game_id = number_in<uint32_t>(line, option, argument); break;
    case 'A': line.light_app_id = number_in<uint32_t>(line, option, argument); break;
    case 'j': line.j_number = number_in<uint32_t>(line, option, argument); break;
    case 'p': line.uses_cfgsvr = true; break;
    case 'c': line.uses_cfgsvr = line.cfgsvr_is_slave = true; break;
    // clang-format on
    case 'a':
      line.uses_cfgsvr = true;
      line.cfgsvr_address = argument;
      break;
    case 'y':
      line.uses_cfgsvr = line.has_domain = true;
      line.cfgsvr_domain = argument;
      break;
    case 'I':
      line.has_own_id = true;
      line.service.services_id_ = number_in<uint32_t>(line, option, argument);
      break;
    case 'r':  // the log line names the folder that -r replaces
      QOL_LOG(QOL_LIB::kLogInfo, "[TAG:][framework] app run dir = %s", line.run_dir.c_str());
      line.run_dir = absolute_folder(argument);
      break;
    default:
      return false;
  }
  return true;
}

}  // namespace

CommandLine CommandLine::read(int argc, char** argv) {
  CommandLine line;
  line.run_dir = QOL_OS::getcwd();
  line.left_over.push_back(argv[0]);
  std::vector<std::string>& repeated = line.service_arguments;

  QOL_Option_Parser parser(argc, argv, kOptions, 1, /*report_errors=*/false,
                           QOL_Option_Parser::kReturnInOrder);
  int at = parser.optind();  // the argument in which the next option stands
  for (int option; (option = parser.next_option()) != -1; at = parser.optind()) {
    // An argument such as -oq is left over only once, although it has two options.
    if (!take_option(line, option, parser.optarg()) && line.left_over.back() != argv[at])
      line.left_over.push_back(argv[at]);
    if (line.show_usage || line.show_version) return line;

    // Short options are repeated one by one, as -m must be left out, and may stand together with
    // others, as in -sm.
    if (option == QOL_Option_Parser::kNoOption || std::string_view(argv[at]).starts_with("--")) {
      repeated.push_back(argv[at]);
    } else if (option != 'm' && option != 'd' && option != 'r') {
      repeated.push_back("-" + parser.last_option());
      if (parser.optarg()) repeated.push_back(parser.optarg());
    }
  }
  // What stands behind "--".
  line.left_over.insert(line.left_over.end(), argv + parser.optind(), argv + argc);
  repeated.insert(repeated.end(), argv + at, argv + argc);
  repeated.insert(repeated.begin(), {"-d", "-r", line.run_dir});
  return line;
}

// Operators know the text as it is, so it stays. But it leaves some options out, -c and -z take no
// argument, and the framework has no option -o. CommandLine explains all options.
std::string usage_text(std::string_view program) {
  return "usage: " + std::string(program) +
         "\n"
         "   -z [brakling cfg path]\n"
         "   -c [services cfg file]\n"
         "   -d run as daemon\n"
         "   -n reset channel mmp\n"
         "   -v show version\n"
         "   -t service type\n"
         "   -i service index\n"
         "   -I service id\n"
         "   -P listen port\n"
         "   -x only update config file struct\n"
         "   -m install app as windows servcie\n"
         "   -s install app as windows servcie with multi instance support\n"
         "   -u uninstall app as windows servcie\n"
         "   -z braksvr run with proxy\n"
         "   -o braksvr run all alone\n"
         "   -h show help info.\n" +
         version_banner();
}

std::string version_banner() {
  return std::string("Server Version: ") + kBuildVersion + "\nBase line: " + kFrameworkBaseLine +
         "\n"
         "Kyt is compiled by release version, NDEBUG is defined.\n"
         "Compilation Timestamp: " __DATE__ " " __TIME__
         ".\n"
         "\n"
         "KYT Platform Server Dev Team.\n"
         "Have fun. My brother. You Can't Write Perfect Software! Free as in Freedom.\n";
}
