// Modules for the configuration folder, and the settings that name them.
//
//   put_in_folder({{"a.so", probe_named("A")},
//                  {"kyt_sdk_conf.xml", config_with({{"pbc", "a.so"}})}});
#pragma once

#include <string>
#include <vector>

#include "testing/files/folder_files.h"

// The bytes of a module of this folder, or of examples/module/. Where the variable OTHER_MODULES
// names a folder, they come from there.
std::string built_module(const std::string& name);

// One more build of probe.cpp: its name is in its code.
std::string probe_named(const std::string& name, const std::string& built_as = "probe");

struct ModuleEntry {
  std::string name;
  std::string file;
  std::string config_file = "";
  bool is_used = true;
};

// A whole kyt_sdk_conf.xml.
std::string config_with(const std::vector<ModuleEntry>& modules, const std::string& more = "");

inline constexpr char kModuleFolder[] = "C:\\TEMP\\kytsdk_cfg";

// Each becomes a new file, as after a download.
void put_in_folder(const Files& files);
