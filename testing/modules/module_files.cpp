#include "testing/modules/module_files.h"

#include <cstdlib>
#include <stdexcept>

#include "commlib/qollib/os/file/file.h"

std::string built_module(const std::string& name) {
  const char* const other = getenv("OTHER_MODULES");
  const std::string path = std::string(other ? other : BUILT_MODULES) + "/" + name + ".so";
  std::string bytes;
  if (QOL_OS::read_whole_file(path, &bytes) != 0) throw std::runtime_error("no " + path);
  return bytes;
}

std::string probe_named(const std::string& name, const std::string& built_as) {
  static const std::string place = "the probe has no name yet";
  if (name.size() > place.size()) throw std::runtime_error("no room for the name " + name);
  std::string bytes = built_module(built_as);
  return bytes.replace(bytes.find(place), name.size() + 1, name + '\0');
}

std::string config_with(const std::vector<ModuleEntry>& modules, const std::string& more) {
  std::string xml = "<Config>" + more + "<so_config_>";
  for (const ModuleEntry& module : modules) {
    xml += "<so_list_><is_use_>" + std::to_string(module.is_used) + "</is_use_><name_>" +
           module.name + "</name_><so_file_name_>" + module.file + "</so_file_name_>" +
           "<cfg_file_name_>" + module.config_file + "</cfg_file_name_></so_list_>";
  }
  return xml + "</so_config_></Config>";
}

void put_in_folder(const Files& files) {
  const std::string folder = std::string(kModuleFolder) + "\\";
  for (const auto& [name, content] : files) {
    write_files(kModuleFolder, {{"next", content}});
    QOL_OS::rename(folder + "next", folder + name);
  }
}
