// Puts modules into the configuration folder, and makes the settings that name them.
//
//   put_in_folder({{"a.so", probe_named("A")},
//                  {"kyt_sdk_conf.xml", config_with({{"pbc", "a.so"}})}});
#pragma once

#include <string>
#include <vector>

#include "testing/files/folder_files.h"

// Returns the bytes of a module of this folder or of examples/module/. If the variable
// OTHER_MODULES names a folder, the file is read there: so the tests can run with modules of
// another build.
std::string built_module(const std::string& name);

// Returns a copy of the module made of probe.cpp, in which the probe's name has been replaced. The
// name can have up to 25 characters.
std::string probe_named(const std::string& name, const std::string& built_as = "probe");

struct ModuleEntry {
  std::string name;
  std::string file;
  std::string config_file = "";
  bool is_used = true;
};

// Returns the text of a kyt_sdk_conf.xml with these modules, and with `more` settings before them.
std::string config_with(const std::vector<ModuleEntry>& modules, const std::string& more = "");

inline constexpr char kModuleFolder[] = "C:\\TEMP\\kytsdk_cfg";

// Replaces each file by a new one in one step, as a download does.
void put_in_folder(const Files& files);
